/*
 * remove_ruling is tried on pages whose rules run through the print, where the letters must come
 * apart again, and on tables, which must come back byte for byte. Success is told by counts of ink
 * parts and of black pixels, measured against the same page before the rules were drawn.
 */
#include "host/image/ink/ruled_paper.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <vector>

#include "host/image/shapes/ink_parts.h"
#include "host/image/shapes/runs.h"
#include "tests/host/image/printed_text.h"

namespace tevk {
namespace {

constexpr int kLetters = 40, kLineHeight = 2 * kLetters;

/// Rules of 3 pixels, level and maybe upright too.
CImage ruled(CImage page, int first, int step, bool squares) {
  for (int y = first; y < page.y_size(); y += step) page.SetRect(tagRECT{0, y, page.x_size(), y + 3});
  for (int x = first; squares && x < page.x_size(); x += step) page.SetRect(tagRECT{x, 0, x + 3, page.y_size()});
  return page;
}

TEST(RuledPaperTest, LettersStandFreeOfRulesThatRunThroughThem) {
  const CImage text = printed_page(kLetters);
  const int letters = static_cast<int>(find_ink_parts(text).size());
  for (const bool squares : {false, true}) {
    // Rules stand 95 pixels apart and lines of text 80, so the rules cross the letters at changing
    // heights.
    CImage page = ruled(text, 10, 95, squares);
    // The rules must first have tied letters together; else the count after their removal would
    // show nothing.
    ASSERT_LT(find_ink_parts(page).size(), letters - letters / 10);
    remove_ruling(page);
    EXPECT_NEAR(find_ink_parts(page).size(), letters, letters / 7) << squares;
  }
}

TEST(RuledPaperTest, BrokenRulesGoToo) {
  constexpr int kPiece = 180, kGap = 12;
  const CImage text = printed_page(kLetters);
  CImage rules = ruled(CImage(text.x_size(), text.y_size(), 1, 300, 300), 10, 95, false);
  for (int x = kPiece; x < rules.x_size(); x += kPiece) rules.ClearRect(tagRECT{x, 0, x + kGap, rules.y_size()});
  CImage page = text;
  // Both images have the same size and depth, so their bytes match up and can be joined one by
  // one.
  std::ranges::transform(text.data(), rules.data(), page.data().begin(), std::bit_or());
  remove_ruling(page);
  EXPECT_NEAR(count_ink(page), count_ink(text), count_ink(rules) / 10);
}

/// Their columns cross the inner two of four rules, whose left ends are ragged.
CImage framed_tables() {
  CImage page(1200, 1600, 1, 300, 300);
  for (int table = 0; table < 3; ++table) {
    int y = 100 + 500 * table;
    for (int x = 200; x < 1100; x += 200) page.SetRect(tagRECT{x, y, x + 3, y + 303});
    // The first table's rules start at 101, 100, 102 and 103; each later table starts 4 further
    // right.
    for (const int indent : {1, 0, 2, 3}) {
      page.SetRect(tagRECT{100 + 4 * table + indent, y, 1100, y + 3});
      y += 100;
    }
  }
  return page;
}

TEST(RuledPaperTest, TablesKeepTheirRules) {
  // Between the lines of text, with columns that cross them.
  const CImage grid = ruled(printed_page(kLetters), kLineHeight + 20, kLineHeight, true);
  for (const CImage& table : {grid, framed_tables()}) {
    CImage page = table;
    remove_ruling(page);
    EXPECT_TRUE(std::ranges::equal(page.data(), table.data()));
  }
}

}  // namespace
}  // namespace tevk
