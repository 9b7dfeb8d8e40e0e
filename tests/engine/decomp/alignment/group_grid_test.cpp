/*
 * Checks how the grid files groups into cells and what it derives from them: mean scores, widths
 * by pixel row, and search windows. A page is inked, its groups are found into `page.clumps`, and
 * `fill` or `refill` moves them from that list into the grid until `drain` moves them back. The
 * means and the width map are built from what is filed at that moment, so the grid has to be
 * filled first. At 300 dpi the expected numbers fit cells of 16 pixels.
 */
#include "engine/decomp/alignment/group_grid.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "engine/model/page_options.h"
#include "tests/engine/decomp/groups/group_page.h"

namespace tevk {
namespace {

// Both ends of the block are inclusive, so giving the same column and row twice visits a single
// cell.
std::vector<I2COORD> corners_in(const CLUMP_BUCKETS& grid, int column, int row) {
  std::vector<I2COORD> corners;
  grid.for_each_in({column, row, column, row},
                   [&corners](const FiledClump& filed) { corners.push_back(filed.box.top_left()); });
  return corners;
}

// The square at 44 has its centre at 54, and 54 / 16 puts it in cell 3 both ways. The 32 pixel
// grid has two cells a side, so there it lands in cell 1.
TEST(ClumpGridTest, FilesGroupsByTheirCentres) {
  ClumpPage page(64, 64);
  page.ink(10, 2, 11, 10);  // centre in the first column
  page.ink(44, 44, 20, 20);
  page.ink(2, 2, 6, 6);
  page.ink(40, 2, 2, 2);  // a speck
  page.find_clumps();
  CLUMP_BUCKETS grid(page.box(), 300);
  grid.fill(page.clumps, 0);
  EXPECT_EQ(corners_in(grid, 0, 0), (std::vector<I2COORD>{{2, 2}, {10, 2}}));
  EXPECT_EQ(corners_in(grid, 3, 3), (std::vector<I2COORD>{{44, 44}}));
  ASSERT_EQ(page.clumps.size(), 1u);
  EXPECT_EQ(page.clumps.front()->box, I2BOX(40, 2, 42, 4));

  grid.drain(page.clumps);
  EXPECT_EQ(page.clumps.size(), 4u);
  EXPECT_TRUE(std::ranges::empty(grid.clumps()));

  // Filled squares tell nothing about the direction of text. A group beyond the edge goes to the nearest cell.
  CLUMP_BUCKETS corner({0, 0, 32, 32}, 300);
  corner.fill(page.clumps, page_option::rotated_text);
  EXPECT_EQ(page.clumps.size(), 4u);
  corner.fill(page.clumps, 0);
  EXPECT_EQ(corners_in(corner, 1, 1), (std::vector<I2COORD>{{44, 44}}));
}

TEST(ClumpGridTest, SpecksGetTheMeanScoreOfTheirSurroundings) {
  ClumpPage page(160, 160);
  for (int x : {4, 20, 36}) page.ink(x, 4, 8, 8);
  page.ink(24, 20, 2, 2);
  page.ink(150, 150, 2, 2);
  page.find_clumps();
  CLUMP_BUCKETS grid(page.box(), 300);
  grid.fill(page.clumps, 0);
  const int scores[] = {10, 9, -300};
  int i = 0;
  for (CHAR_GROUP* clump : grid.clumps()) clump->align_score = static_cast<int16_t>(scores[i++]);
  grid.build_cell_means();
  grid.refill(page.clumps);
  grid.drain(page.clumps);
  // The score of -300 counts as -127 only, so the sum is -108 and the mean -36.
  EXPECT_EQ(page.clump(24, 20).align_score, (10 + 9 - 127) / 3);
  EXPECT_EQ(page.clump(150, 150).nbr_score, 0);
}

TEST(ClumpGridTest, SumsUpTheWidthsOfLowGroupsBesideAPlace) {
  ClumpPage page(480, 160);
  for (int i = 0; i < 20; ++i) page.ink(2 + 24 * i, 40, 20, 20);
  page.ink(2, 80, 10, 39);
  page.ink(18, 80, 10, 40);  // too high to tell where lines are
  page.find_clumps();
  CLUMP_BUCKETS grid(page.box(), 300);
  grid.fill(page.clumps, 0);
  grid.build_width_map();
  auto profile = [&grid](int left, int right) {
    ClumpWindow window;
    window.cells = {left, 0, right, 9};
    return grid.row_profile(window);
  };
  const RowProfile first = profile(0, 0);
  EXPECT_EQ(first[50], 20);
  EXPECT_EQ(first[30], 0);
  EXPECT_EQ(first[100], 10);
  EXPECT_EQ(first[-1], 0);
  EXPECT_EQ(first[160], 0);
  // Twenty squares of 20 pixels make 400, more than a byte could hold.
  EXPECT_GE(profile(0, 29)[50], 20 * 20) << "wide windows don't run over";

  // A changed map isn't answered from memory.
  grid.drain(page.clumps);
  grid.build_width_map();
  EXPECT_EQ(profile(0, 29)[50], 0);
}

TEST(ClumpGridTest, OneColumnHoldsNoMoreThanAByte) {
  ClumpPage page(128, 64);
  for (int y = 0; y < 60; y += 3) page.ink(0, y, 120, 2);
  page.find_clumps();
  CLUMP_BUCKETS grid(page.box(), 300);
  grid.fill(page.clumps, 0);
  grid.build_width_map();
  ClumpWindow window;
  window.cells = {0, 0, 0, 3};
  // The bar at 30 is the only one covering this row, and it is 120 wide, so the rest comes from
  // its neighbours. The sum stops at 255 instead of wrapping.
  EXPECT_EQ(grid.row_profile(window)[30], 255) << "low bars reach out over one another";
}

TEST(ClumpGridTest, WindowsHaveAtLeastTheSmallestSize) {
  const CLUMP_BUCKETS grid({0, 0, 1000, 1000}, 300);
  // The height of 4 is raised to 20, which gives 1.5 * 20 = 30 pixels sideways and 2.3 * 20 = 46
  // up and down. These pixels lie in columns 29 to 33 and rows 28 to 34, and the block takes one
  // more cell on each side.
  const ClumpWindow small = grid.window({500, 500, 500, 504}, 1.5, 2.3);
  EXPECT_EQ(small.pixels, I2BOX(470, 454, 530, 550));
  EXPECT_EQ(small.ref_size, 20);
  EXPECT_EQ(small.cells, (CellBlock{28, 27, 34, 35}));
  // A long word doesn't look further than its height allows.
  EXPECT_EQ(grid.window({300, 500, 600, 530}, 2, 0).pixels, I2BOX(240, 500, 660, 530));
  const ClumpWindow corner = grid.window({0, 980, 40, 1000}, 2.5, 2.5);
  EXPECT_EQ(corner.cells.left, 0);
  EXPECT_EQ(corner.cells.bottom, 62);
}

TEST(ClumpGridTest, DropsGroupsWhoseOutlinesWentIntoALine) {
  ClumpPage page(100, 50);
  page.ink(10, 10, 10, 10);
  page.ink(30, 10, 10, 10);
  page.find_clumps();
  CLUMP_BUCKETS grid(page.box(), 600);
  EXPECT_EQ(grid.limits().tall_height, 32);
  grid.refill(page.clumps);
  // The flag is cleared while the group is filed, so it is `drain` that has to notice it and leave
  // the group out.
  page.at(10, 10).set_flag(NodeFlag::clump, false);
  grid.drain(page.clumps);
  ASSERT_EQ(page.clumps.size(), 1u);
  EXPECT_EQ(page.clumps.front()->box.left, 30);
}

}  // namespace
}  // namespace tevk
