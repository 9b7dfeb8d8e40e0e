/*
 * Measures regions made of rows at known distances: the usual spacing of their baselines, and the
 * edges that their lines share. Column lays out the rows and fills in the size values that the
 * measurements start from; the tests then shift a baseline, put lines side by side or vary the
 * ends of the rows.
 */
#include <gtest/gtest.h>

#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

/// Rows 30 high that begin and end where the steps say, 60 apart.
struct Column : BlockRegion {
  explicit Column(const std::vector<std::pair<int, int>>& rows) {
    int bottom = 100;
    for (const auto& [first, count] : rows) {
      add_line({.left = 400 + 30 * first, .bottom = bottom, .count = count});
      bottom += 60;
    }
    // add_line doesn't widen the box, so it is set here. A full row has 20 columns and ends at 400
    // + 19 * 30 + 20 = 990.
    box = {400, 70, 990, bottom};
    blocking_of(*this).size_hint = 30;
    blocking_of(*this).min_height = 9;
  }
};

TEST(LineSpacingTest, IsTheUsualDistanceOfBaselines) {
  Column region({{0, 20}, {0, 20}, {0, 20}, {0, 20}, {0, 20}});
  region.bk_line(3).baseline += 10;
  // The baseline is held twice, in the record and in the curve of the text line, so both have to
  // move. The distances are now 60, 60, 70 and 50.
  baseline_curve_set_line(region.bk_line(3).owner->baseline, 1000, 0, region.bk_line(3).baseline);
  BK_REGN& bk_regn = blocking_of(region);
  EXPECT_TRUE(measure_line_spacing_linear(bk_regn, region));
  EXPECT_EQ(bk_regn.line_spacing, 60);
  EXPECT_EQ(bk_regn.first_line, &region.bk_line(0));
  EXPECT_EQ(bk_regn.last_line, &region.bk_line(4));
  EXPECT_EQ(bk_regn.member_count, 100);

  // Cleared so that the second way of measuring can't pass with the result of the first.
  bk_regn.line_spacing = 0;
  measure_line_spacing(bk_regn, region);
  EXPECT_EQ(bk_regn.line_spacing, 60);
  EXPECT_GT(bk_regn.spacing_spread, 0);
}

TEST(LineSpacingTest, ALineAloneHasTheUsualSpacingOfItsSize) {
  Column region({{0, 20}});
  BK_REGN& bk_regn = blocking_of(region);
  EXPECT_TRUE(measure_line_spacing_linear(bk_regn, region));
  // With no second baseline the spacing comes from the size: 2.5 * 30 = 75.
  EXPECT_EQ(bk_regn.line_spacing, 75);
  EXPECT_EQ(bk_regn.first_line, &region.bk_line(0));
  EXPECT_EQ(bk_regn.last_line, &region.bk_line(0));
  Column empty({});
  // A region without lines has nothing to measure, and the caller is told so.
  EXPECT_FALSE(measure_line_spacing_linear(blocking_of(empty), empty));
}

TEST(LineSpacingTest, LinesBesideEachOtherAreNotBelowEachOther) {
  Column region({});
  for (int row = 0; row < 4; ++row) {
    // The halves span 400 to 630 and 700 to 930 and don't overlap. Pairs on the same height, at a
    // distance of 0, must not enter the spacing.
    for (int x : {400, 700}) region.add_line({.left = x, .bottom = 100 + 50 * row, .count = 8});
  }
  measure_line_spacing(blocking_of(region), region);
  EXPECT_EQ(blocking_of(region).line_spacing, 50);
}

TEST(LineSpacingTest, FindsTheEdgesThatLinesHaveInCommon) {
  struct {
    Alignment alignment;
    std::vector<std::pair<int, int>> rows;  // first column and length
  } const cases[] = {
      {Alignment::too_few_lines, {{0, 20}, {0, 20}}},
      {Alignment::both, {{0, 20}, {0, 20}, {0, 20}, {0, 20}, {0, 12}}},
      {Alignment::left, {{0, 20}, {0, 15}, {0, 18}, {0, 11}, {0, 13}}},
      {Alignment::right, {{0, 20}, {5, 15}, {2, 18}, {9, 11}, {7, 13}}},
      {Alignment::centred, {{0, 20}, {3, 14}, {5, 10}, {2, 16}, {6, 8}}},
      {Alignment::none, {{0, 12}, {3, 14}, {9, 10}, {2, 6}, {11, 8}}},
  };
  // First column and length add up to the right end, which is 20 in all rows of the right-aligned
  // case. In the centred one, twice the first column plus the length is 20, as in 2 * 3 + 14. A
  // short last line, 12 long, doesn't stop a region from being aligned on both sides.
  for (const auto& [alignment, rows] : cases) {
    Column region(rows);
    measure_line_alignment(blocking_of(region), region);
    EXPECT_EQ(region.alignment, alignment) << "of " << rows.size() << " lines, the second from " << rows[1].first;
  }
}

}  // namespace
}  // namespace tevk
