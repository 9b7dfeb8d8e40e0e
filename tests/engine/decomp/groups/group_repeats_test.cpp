/*
 * Checks which drawn marks are flagged as repeats in a row or a column. find_repeats scores the
 * groups of a page with a grid, searches that grid and drains the groups back to the page, where
 * count() reads their flags.
 */
#include "engine/decomp/groups/group_repeats.h"

#include <gtest/gtest.h>

#include "engine/decomp/alignment/alignment_scores.h"
#include "tests/engine/decomp/groups/group_page.h"

namespace tevk {
namespace {

void find_repeats(ClumpPage& page) {
  page.find_clumps();
  CLUMP_BUCKETS grid(page.box(), 300);
  score_clumps(grid, page.clumps, 0);
  find_bucket_repeats(grid);
  grid.drain(page.clumps);
}

std::size_t count(const ClumpPage& page, GroupFlag flag) {
  std::size_t count = 0;
  for (const CHAR_GROUP* clump : page.clumps) count += clump->flags.has(flag);
  return count;
}

// Six dots are repeats, and a seventh makes the series sure. Its band ends at the lower edge of
// the dots, 104, and starts 12 above that, well over the dot height of 4.
TEST(ClumpRepeatsTest, SevenDotsInARowAreASeriesWithOneBand) {
  for (const int dots : {6, 7}) {
    ClumpPage page(400, 200);
    for (int i = 0; i < dots; ++i) page.ink(100 + 12 * i, 100, 4, 4);
    find_repeats(page);
    EXPECT_EQ(count(page, GroupFlag::row_repeat), page.clumps.size());
    EXPECT_EQ(count(page, GroupFlag::sure_row_repeat), dots == 7 ? 7u : 0u);
    EXPECT_EQ(count(page, GroupFlag::column_repeat), 0u);
    if (dots < 7) continue;
    for (const CHAR_GROUP* clump : page.clumps) {
      EXPECT_EQ(clump->band_top, 104 - 12);
      EXPECT_EQ(clump->band_bottom, 104);
    }
  }
}

// One odd dot in the middle of five leaves two regular ones on either side, too few for a flag on
// them.
TEST(ClumpRepeatsTest, UnevenRowsAreNoRepeats) {
  // What the third of nine dots differs in: its place, its width, its height.
  const I2BOX changes[] = {{3, 0, 0, 0}, {0, 0, 6, 0}, {0, -5, 0, 0}};
  for (const I2BOX& change : changes) {
    ClumpPage page(400, 200);
    for (int i = 0; i < 5; ++i) {
      const I2BOX odd = i == 2 ? change : I2BOX(0, 0, 0, 0);
      // A changed top moves the upper edge alone: -5 gives a top of 95 and a height of 9, so the
      // dot still ends at 104.
      page.ink(100 + 12 * i + odd.left, 100 + odd.top, 4 + odd.right, 4 - odd.top);
    }
    find_repeats(page);
    EXPECT_EQ(count(page, GroupFlag::row_repeat), 0u) << change.left << ' ' << change.top << ' ' << change.right;
  }
}

TEST(ClumpRepeatsTest, LettersOfTextAreNoRepeats) {
  ClumpPage page(600, 200);
  for (const int y : {50, 74, 98}) {
    for (int i = 0; i < 30; ++i) page.ink(50 + 12 * i, y, 3, 14);
  }
  find_repeats(page);
  EXPECT_EQ(count(page, GroupFlag::row_repeat), 0u);
}

TEST(ClumpRepeatsTest, DotsBelowEachOtherMakeAColumn) {
  ClumpPage page(200, 400);
  for (int i = 0; i < 9; ++i) page.ink(100, 100 + 12 * i, 5, 5);
  find_repeats(page);
  EXPECT_EQ(count(page, GroupFlag::sure_column_repeat), 9u);
  EXPECT_EQ(count(page, GroupFlag::row_repeat), 0u);
}

}  // namespace
}  // namespace tevk
