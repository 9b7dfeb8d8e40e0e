#include "engine/recog/corrections/quote_fixes.h"

#include <gtest/gtest.h>

#include "engine/model/groups/line_fit.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

/// Where a mark stands on the line: the fixture's small letters reach from row 86 to 100.
struct Rows {
  int top;
  int bottom;
};
constexpr Rows kHigh{80, 86}, kShort{80, 82}, kMiddle{88, 98}, kLow{97, 104}, kTall{80, 106};

/// The codes of the line's characters after the stage. `width` is that of each.
std::u16string fixed(const std::u16string& marks, Rows rows, int width) {
  ReadLine line(marks);
  for (std::size_t i = 0; i < marks.size(); ++i) {
    I2BOX& box = line.group(static_cast<int>(i)).box;
    const int left = width * static_cast<int>(i);
    box = {left, rows.top, left + width, rows.bottom};
    CHAR_RESULT& result = line.result(static_cast<int>(i));
    result.box = box;
    choice_mark_misfit(*result.choices.front(), result);
  }
  auto* reading = new WORD_CHOICE;
  word_set_entries(*reading, entries_of(line, 0, static_cast<int>(marks.size())));
  line.word(0).words.append_at_end(reading);
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&line);
  fix_quotes_stage(regions);

  std::u16string codes;
  for (const CHAR_GROUP* group : line.groups) {
    if (group->space_kind == BreakKind::none) codes += group->starting_results.front()->choices.front()->codes[0];
  }
  return codes;
}

TEST(QuoteFixes, JoinTwoPartsThatAreOneMark) {
  const struct {
    std::u16string marks;
    Rows rows;
    std::u16string expected;
    int width = 10;
  } cases[] = {
      {u"''a", kHigh, u"\"a"},     {u",,a", kLow, u"„a"},      {u"<<a", kMiddle, u"«a", 5},
      {u"‹‹a", kMiddle, u"«a", 5}, {u"<<a", kMiddle, u"<<a"},   // in program text
      {u"a))", kMiddle, u"a»", 5}, {u"a))", kTall, u"a))", 5},  // brackets
      {u",,a", kHigh, u",,a"},     {u"''a", kShort, u"\"a"},   {u"a'b", kHigh, u"a'b"},
  };
  for (const auto& c : cases) EXPECT_EQ(fixed(c.marks, c.rows, c.width), c.expected);
}

}  // namespace
}  // namespace tevk
