/*
 * Puts a number behind others on one line, runs correct_thousands_marks and returns the number's
 * text, so that each case shows whether the neighbours were reason enough to turn its point into a
 * comma.
 */
#include "engine/recog/corrections/thousands_marks.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

/// What becomes of a word among others of its page.
std::u16string corrected(std::u16string_view others, std::u16string_view word) {
  ReadLine line(std::u16string(others) + u' ' + std::u16string(word));
  int group = 0;
  std::vector<WORD_CHOICE> readings(line.graph_nodes.size() - 1);
  for (int i = 0; i < static_cast<int>(readings.size()); ++i, ++group) {
    std::vector<WORD_ENTRY> entries;
    // A word's groups run up to `end`; the outer loop then steps over the one behind them.
    for (int end = group + line.node(i).group_count; group < end; ++group) {
      entries.push_back({&line.result(group), line.result(group).choices.front()});
    }
    word_set_entries(readings[i], entries);
    line.word_positions.push_back({&line.word(i), &readings[i]});
  }
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&line);
  correct_thousands_marks(regions);
  // Must come before the return, while the readings that the positions point to still exist.
  line.word_positions.clear();
  return readings.back().text;
}

TEST(ThousandsMarks, AreCommasWhereOtherNumbersHaveThem) {
  EXPECT_EQ(corrected(u"1,200 35,100 7,000", u"$63.490"), u"$63,490");
  EXPECT_EQ(corrected(u"1,200 35,100", u"63.490"), u"63.490");
  // None of these has one to three digits, not just a zero, before the point and exactly three
  // digits to the end behind it.
  for (std::u16string_view number : {u"0.125", u"4.375%", u"12.50", u"1.2345", u"1234.567"}) {
    EXPECT_EQ(corrected(u"1,200 35,100 7,000", number), number);
  }
}

}  // namespace
}  // namespace tevk
