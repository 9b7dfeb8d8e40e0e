/*
 * Checks that a figure, a slash and a figure are joined into one character when they are set as a
 * fraction, and stay apart in dates or for values such as 3/2.
 */
#include "engine/recog/corrections/fractions.h"

#include <gtest/gtest.h>

#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

TEST(Fractions, BecomeOneCharacter) {
  struct Case {
    std::u16string text;
    int numerator_bottom = 90;
    int denominator_top = 92;
    bool is_fraction = true;
  };
  const Case cases[] = {
      {u"x1/2y"},
      {u"xl/4y"},
      {u"x3/4y"},
      {u"x3/2y", 90, 92, false},
      {u"x5/4y", 90, 92, false},
      {u"x1/2y", 100, 92, false},  // a date
      {u"x1/2y", 90, 80, false},
  };
  for (const auto& [text, numerator_bottom, denominator_top, is_fraction] : cases) {
    ReadLine line(text);
    // The slash spans 80 to 100. A numerator ending at 90 above a denominator starting at 92 is
    // stacked; one ending at 100 stands beside it.
    line.group(1).box = {10, 80, 20, numerator_bottom};
    line.group(2).box = {18, 80, 28, 100};
    line.group(3).box = {26, denominator_top, 36, 100};
    fix_fractions(line);
    // Joining three groups into one takes two away, hence 4 instead of 6.
    EXPECT_EQ(line.groups.size(), is_fraction ? 4u : 6u);
    EXPECT_EQ(line.group(1).box.right, is_fraction ? 36 : 20);
    const std::u16string expected =
        is_fraction ? (text[1] == u'3' ? u"3/4" : u"1/" + text.substr(3, 1)) : text.substr(1, 1);
    EXPECT_EQ(choice_codes(*line.result(1).choices.front()), expected);
  }
}

}  // namespace
}  // namespace tevk
