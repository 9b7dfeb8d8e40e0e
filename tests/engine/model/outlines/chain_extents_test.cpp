/*
 * Checks what a closed chain reports about where its ink lies: in a band of rows or columns,
 * around a box, and at its outermost vertices. The tests share a letter C, open to the right,
 * whose gap between rows 10 and 20 tells the back from the arms. Several calls widen or narrow
 * values that the caller passes in, so the start values matter.
 */
#include <gtest/gtest.h>

#include <climits>

#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

/// A C of 40 by 30 pixels at (0, 0), its arms and its back 10 thick.
std::unique_ptr<POLY_STEP> make_c() {
  auto run = [](int count, char way) { return std::string(count, way); };
  return make_chain({0, 0}, run(30, 'S') + run(40, 'E') + run(10, 'N') + run(30, 'W') + run(10, 'N') + run(30, 'E') +
                                run(10, 'N') + run(40, 'W'));
}

TEST(ChainExtentsTest, FindsTheExtentWithinABand) {
  const auto letter = make_c();
  I2BOX extent(20, 12, 20, 18);
  // The band's columns are taken over as they are, 12 to 50 although the ink ends at 40, while top
  // and bottom widen from 12 and 18 to 0 and 30.
  letter->vertical_extent_in_columns(12, 50, extent);
  EXPECT_EQ(extent, I2BOX(12, 0, 50, 30));

  struct {
    const char* name;
    int y1, y2, clip_left, clip_right;
    I2BOX extent;
  } cases[] = {
      {"the back alone", 11, 19, -100, 100, {0, 11, 10, 19}},
      {"an arm", 3, 15, -100, 100, {0, 3, 40, 15}},
      {"an arm, cut on the right", 3, 7, -100, 25, {0, 3, 25, 7}},
      {"an arm, cut on both sides", 3, 7, 4, 25, {4, 3, 25, 7}},
      {"cut beside the back", 11, 19, -100, 25, {0, 11, 10, 19}},
  };
  for (const auto& c : cases) {
    extent = {5, 0, 6, 0};
    letter->horizontal_extent_in_rows(c.y1, c.y2, extent, c.clip_left, c.clip_right);
    EXPECT_EQ(extent, c.extent) << c.name;
  }
}

TEST(ChainExtentsTest, FollowsTheSidesRowByRow) {
  const auto letter = make_c();
  std::vector<int> left(4, 100), right(4, -100);
  letter->left_profile(28, left);
  letter->right_profile(28, right);
  // The entries stand for y = 28 to 31. The bottom edge at y = 30 still counts, and the last entry
  // keeps its start value.
  EXPECT_EQ(left, (std::vector{0, 0, 0, 100}));
  EXPECT_EQ(right, (std::vector{40, 40, 40, -100}));
  // Entries move outwards only: at y = 18 and 19 the back ends at 10, yet the 40 of the earlier
  // call stays.
  letter->right_profile(18, right);
  EXPECT_EQ(right, (std::vector{40, 40, 40, 40}));
}

TEST(ChainExtentsTest, FindsTheInkAroundABoxColumnByColumn) {
  const auto letter = make_c();
  std::vector<OUTLINE_EXTENT> columns(4);
  // Reaches into the lower arm, stays clear of the upper one.
  letter->column_extents({8, 15, 12, 25}, columns);
  EXPECT_EQ(columns[1].low, 15);
  EXPECT_EQ(columns[1].high, 25);
  // Column 10 lies just beside the back, so its ink starts with the lower arm at 20 and is cut at
  // the box's 25. The upper arm ends at 10, above the box, and nothing follows below.
  EXPECT_EQ(columns[2].low, 20);
  EXPECT_EQ(columns[2].high, 25);
  EXPECT_EQ(columns[2].far_low, 10);
  EXPECT_EQ(columns[2].far_high, INT_MAX);
  letter->column_extents({38, 12, 42, 18}, columns);
  EXPECT_EQ(columns[1].far_low, 10);
  EXPECT_EQ(columns[1].far_high, 20);
  // The call resets entries left by the previous one, and low above high means no ink inside the
  // box.
  for (const OUTLINE_EXTENT& column : columns) EXPECT_GT(column.low, column.high);

  int top = -50, bottom = 50;
  letter->column_extent({20, 15}, top, bottom);
  // The limits close in to the free pixels between the arms, whose edges are at 10 and 20.
  EXPECT_EQ(top, 11);
  EXPECT_EQ(bottom, 19);
  letter->column_extent({45, 15}, top = 13, bottom);
  EXPECT_EQ(top, 13);
}

TEST(ChainExtentsTest, FindsOutermostVertices) {
  const auto letter = make_c();
  for (bool prefer_lower : {false, true}) {
    SIDE_EXTREMES extremes{{-100, 0}, {-100, 0}, {100, 0}, {100, 0}};
    letter->side_extremes(15, extremes, prefer_lower);
    EXPECT_EQ(extremes.upper_left, I2COORD(0, 0));
    EXPECT_EQ(extremes.upper_right, I2COORD(40, 0));
    // Vertices from y = 15 to 30 tie at x = 0, so the flag decides between the first and the last.
    EXPECT_EQ(extremes.lower_left, I2COORD(0, prefer_lower ? 30 : 15));
    EXPECT_EQ(extremes.lower_right, I2COORD(40, prefer_lower ? 30 : 20));
  }
  const auto slanted = make_chain({4, 0}, "SSWSSWSSWSSWEEEENNENNENNENNWWW");
  EXPECT_EQ(slanted->slanted_top_corners(), (std::array{I2COORD(4, 0), I2COORD(7, 0)}));
  EXPECT_DOUBLE_EQ(make_rectangle({3, 0, 13, 6})->mean_vertex_x(), 8);
}

TEST(ChainExtentsTest, FindsTheInkAroundABoxRowByRow) {
  std::vector<OUTLINE_EXTENT> rows(20);
  make_c()->row_extents({12, 5, 18, 25}, rows);
  EXPECT_EQ(rows[0].low, 12);
  EXPECT_EQ(rows[0].high, 18);
  EXPECT_GT(rows[10].low, rows[10].high);
  EXPECT_EQ(rows[10].far_low, 10);
  EXPECT_EQ(rows[10].far_high, INT_MAX);
}

TEST(ChainExtentsTest, AddsUpVertices) {
  VERTEX_SUMS sums;
  EXPECT_EQ(make_rectangle({2, 0, 3, 1})->vertex_moments(sums), 4);
  EXPECT_EQ(sums.x, 10);
  EXPECT_EQ(sums.y, 2);
  EXPECT_EQ(sums.xx, 26);
  EXPECT_EQ(sums.yy, 2);
}

}  // namespace
}  // namespace tevk
