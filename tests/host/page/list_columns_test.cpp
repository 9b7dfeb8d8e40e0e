/*
 * Turns pages drawn with characters into boxes of words and asks columns_of_lists whether they
 * hold lists side by side. Two lists with headings of their own must be parted, while a table
 * whose rows run across the page must stay whole.
 */
#include "host/page/list_columns.h"

#include <gtest/gtest.h>

#include <string_view>

namespace tevk {
namespace {

constexpr int kLetterWidth = 20, kRow = 40, kXHeight = 20;

/// A part for each run of letters.
std::vector<I2BOX> parts_of(std::string_view page) {
  std::vector<I2BOX> parts;
  int x = 0, y = 0;
  for (char before = ' '; const char letter : page) {
    if (letter == '\n') {
      x = 0, y += kRow, before = ' ';
      continue;
    }
    if (letter != ' ' && before == ' ') parts.push_back(to_box({x, y, x, y + kXHeight}));
    x += kLetterWidth;
    // The part starts without width and is stretched by a letter at a time until a blank or the
    // end of the row.
    if (letter != ' ') parts.back().right = static_cast<int16_t>(x);
    before = letter;
  }
  return parts;
}

TEST(ListColumns, PartListsThatHaveHeadingsOfTheirOwn) {
  // The title spans the gap at letters 8 and 9, and the right list has its headings in other rows
  // than the left one.
  constexpr std::string_view menu =
      "       MENU\n"
      "\n"
      " SOUPS    SWEETS\n"
      "\n"
      "pea    9  ice    7\n"
      "leek   8  tart   5\n"
      "onion  9  jelly  6\n"
      "          fudge  6\n"
      "  MEAT    cake   8\n"
      "lamb  19\n"
      "veal  23   TEA\n"
      "ham   18  green  2\n"
      "beef  27  black  2\n";
  // Here the gap is as clear, but headings stand on the left only and hold for the whole row.
  constexpr std::string_view table =
      "town   of  river  km\n"
      "NORTH\n"
      "Ull     8  Aa      7\n"
      "Eck     3  Bo      5\n"
      "\n"
      "SOUTH\n"
      "Ohm     2  Cam     6\n"
      "Ems     4  Dee     6\n"
      "\n"
      "WEST\n"
      "Ach     9  Ebro    8\n"
      "Rhe     7  Fal     9\n";
  const std::vector<I2BOX> columns = columns_of_lists(parts_of(menu), 0, kXHeight);
  ASSERT_EQ(columns.size(), 2u);
  EXPECT_EQ(columns[0].left, 0);
  EXPECT_EQ(columns[0].right, 8 * kLetterWidth);
  EXPECT_EQ(columns[1].left, 10 * kLetterWidth);
  EXPECT_TRUE(columns_of_lists(parts_of(table), 0, kXHeight).empty());
}

}  // namespace
}  // namespace tevk
