/*
 * Gives the characters of a short line boxes of chosen rows and widths, lets the quote corrections
 * join them, and compares the codes that are left. The first test goes through fix_quotes_stage
 * with a whole list of regions and a word reading, the second calls fix_quotes on one line after
 * enabling a single language.
 */
#include "engine/recog/corrections/quote_fixes.h"

#include <gtest/gtest.h>

#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/line_fit.h"
#include "engine/recog/corrections/quote_pair.h"
#include "host/page/page.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

/// Where a mark stands on the line: the fixture's small letters reach from row 86 to 100.
struct Rows {
  int top;
  int bottom;
};
// The quote heights end where small letters begin (kHigh, at 86), lie within their rows (kMiddle)
// or hang 4 rows below the baseline (kLow). kTall passes the small letters by 6 rows at both ends,
// as brackets do.
constexpr Rows kHigh{80, 86}, kShort{80, 82}, kMiddle{88, 98}, kLow{97, 104}, kTall{80, 106};

/// The codes of the line's characters after the stage. `width` is that of each.
std::u16string fixed(const std::u16string& marks, Rows rows, int width) {
  ReadLine line(marks);
  for (std::size_t i = 0; i < marks.size(); ++i) {
    I2BOX& box = line.group(static_cast<int>(i)).box;
    const int left = width * static_cast<int>(i);
    box = {left, rows.top, left + width, rows.bottom};
    CHAR_RESULT& result = line.result(static_cast<int>(i));
    // The result needs the moved box before choice_mark_misfit, which is given the result to judge
    // the choice by.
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
    // Groups that stand for a break have no letter to tell, so the one that closes the line is
    // passed over.
    if (group->space_kind == BreakKind::none) codes += group->starting_results.front()->choices.front()->codes[0];
  }
  return codes;
}

TEST(QuoteFixes, JoinTwoPartsThatAreOneMark) {
  const struct {
    std::u16string marks;
    Rows rows;
    std::u16string expected;
    // Width alone can decide: << in the middle rows becomes « at 5 columns for each mark but stays
    // as it is at 10.
    int width = 10;
  } cases[] = {
      {u"''a", kHigh, u"\"a"},     {u",,a", kLow, u"„a"},      {u"<<a", kMiddle, u"«a", 5},
      {u"‹‹a", kMiddle, u"«a", 5}, {u"<<a", kMiddle, u"<<a"},   // in program text
      {u"a))", kMiddle, u"a»", 5}, {u"a))", kTall, u"a))", 5},  // brackets
      {u",,a", kHigh, u",,a"},     {u"''a", kShort, u"\"a"},   {u"a'b", kHigh, u"a'b"},
  };
  for (const auto& c : cases) EXPECT_EQ(fixed(c.marks, c.rows, c.width), c.expected);
}

TEST(QuoteFixes, JoinThePiecesOfALetterWhereALanguageHasIt) {
  constexpr I2BOX kBody{0, 86, 10, 100}, kStem{0, 80, 10, 100}, kStroke{12, 86, 15, 100}, kCaron{11, 80, 14, 86};
  const struct {
    std::u16string pieces;
    // Places matter as much as codes. A point and т join across one column (4 to 5) but not across
    // six (4 to 10), and the o of № has to end at row 90, above the baseline at 100.
    I2BOX left, right;
    int language;
    std::u16string expected;
  } cases[] = {
      {u"ь1", kBody, kStroke, 36, u"ы"},
      {u"ь1", kBody, kStroke, 33, u"ь1"},  // not in Bulgarian
      {u"d'", kStem, kCaron, 17, u"ď"},
      {u"d'", kStem, kCaron, 2, u"d'"},  // "d'Artagnan"
      {u".т", {0, 96, 4, 100}, {5, 86, 15, 100}, 36, u"л"},
      {u".т", {0, 96, 4, 100}, {10, 86, 20, 100}, 36, u".т"},
      {u"Lц", kBody, {10, 86, 20, 104}, 36, u"щ"},
      {u"l'", kStem, kCaron, 18, u"ľ"},
      {u"'ž", {2, 80, 5, 86}, kStem, 17, u"ž"},  // half of its caron
      {u"'ž", {0, 80, 3, 86}, {4, 80, 14, 100}, 17, u"'ž"},
      {u"No", kStem, {12, 80, 18, 90}, 36, u"№"},
      {u"No", kStem, kBody, 36, u"No"},
  };
  for (const auto& c : cases) {
    CPage page;
    // The language must be on the page, and the page must be the current one, before the enabled
    // languages are scanned.
    page.GetEnabledLanguages().set(c.language);
    set_current_page(&page);
    scan_enabled_languages();
    ReadLine line(c.pieces);
    // Group and result get the same box, so the pieces stand in one place whichever of the two is
    // looked at.
    line.result(0).box = line.group(0).box = c.left;
    line.result(1).box = line.group(1).box = c.right;
    fix_quotes(line);
    const SLIST<CHOICE>& choices = line.group(0).starting_results.front()->choices;
    // The first code is enough to tell the outcome: ь1 begins with ы once it is joined and with ь
    // if it isn't.
    EXPECT_EQ(choices.front()->codes[0], c.expected[0]) << testing::PrintToString(c.expected);
    // The page lives for one round only, so the engine's state is released while the page it was
    // given still exists.
    release_engine_state();
  }
}

}  // namespace
}  // namespace tevk
