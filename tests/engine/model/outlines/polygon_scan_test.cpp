/*
 * Polygons are questioned row by row or column by column: which spans they cover, how far a point
 * is from the nearest edge, and how boxes and bands fit their ink. POLY_SCAN prepares one outline
 * and then answers for single lines, while the other methods work directly on the outline. Most
 * tests share a U whose bay spans columns 10 to 20 and rows 0 to 10, so that one line can meet two
 * separate pieces of ink. Slanted shapes show how positions between pixels are rounded.
 */
#include <gtest/gtest.h>

#include "engine/model/outlines/chain_outline.h"
#include "engine/params/model.h"
#include "tests/engine/model/outlines/polygons.h"

namespace tevk {
namespace {

// Two arms with a bay between them.
const TestPolygon& u_shape() {
  static const TestPolygon outline{{0, 0}, {0, 20}, {30, 20}, {30, 0}, {20, 0}, {20, 10}, {10, 10}, {10, 0}};
  return outline;
}

std::vector<int> row(POLY_SCAN& scan, int y) {
  std::span<const int16_t> spans = scan.row_spans(y);
  return {spans.begin(), spans.end()};
}

// Spans are pairs of start and end. Row 10 is the first below the bay and has one span; row 20 is
// the bottom end and has none.
TEST(PolygonScanTest, FindsTheSpansOfARow) {
  POLY_SCAN scan(u_shape());
  EXPECT_EQ(row(scan, -1), std::vector<int>());
  EXPECT_EQ(row(scan, 0), (std::vector{0, 10, 20, 30}));
  EXPECT_EQ(row(scan, 9), (std::vector{0, 10, 20, 30}));
  EXPECT_EQ(row(scan, 10), (std::vector{0, 30}));
  EXPECT_EQ(row(scan, 20), std::vector<int>());

  // The box limits which rows are prepared, but spans are not clipped to its columns 12 to 18.
  POLY_SCAN lower_rows(u_shape(), I2BOX(12, 8, 18, 12));
  EXPECT_EQ(row(lower_rows, 8), (std::vector{0, 10, 20, 30}));
  EXPECT_EQ(row(lower_rows, 11), (std::vector{0, 30}));

  POLY_SCAN columns(u_shape(), false, Axis::vertical);
  EXPECT_TRUE(std::ranges::equal(columns.column_spans(5), std::array{0, 20}));
  EXPECT_TRUE(std::ranges::equal(columns.column_spans(15), std::array{10, 20}));

  TestPolygon triangle{{0, 0}, {0, 10}, {10, 10}};
  POLY_SCAN slanted(triangle);
  // The slanted edge follows x = y, and a row reaches as far as the edge gets within it: to 1 in
  // row 0 and to 10 in row 9.
  EXPECT_EQ(row(slanted, 0), (std::vector{0, 1}));
  EXPECT_EQ(row(slanted, 9), (std::vector{0, 10}));
}

// Holes are taken in the order of the children, and the chain in the middle ends the search. Row 5
// therefore has a gap from 3 to 6 but none from 13 to 16.
TEST(PolygonScanTest, FindsHolesUpToTheFirstChain) {
  TestPolygon outline{{0, 0}, {0, 20}, {30, 20}, {30, 0}};
  auto add_hole = [&](POLY_BASE* hole) { outline.add_child(hole); };
  add_hole(new TestPolygon{{3, 5}, {6, 5}, {6, 8}, {3, 8}});
  add_hole(new POLY_STEP);
  add_hole(new TestPolygon{{13, 5}, {16, 5}, {16, 8}, {13, 8}});
  POLY_SCAN scan(outline, true);
  EXPECT_EQ(row(scan, 4), (std::vector{0, 30}));
  EXPECT_EQ(row(scan, 5), (std::vector{0, 3, 6, 30}));
  POLY_SCAN without_children(outline);
  EXPECT_EQ(row(without_children, 5), (std::vector{0, 30}));
}

// The range runs along the column of the point and ends one short of the edges. From (15,15) these
// lie at 10 and 20, giving 11 to 19. In the bay there is no edge above, so the lower limit stays
// as it was.
TEST(PolygonScanTest, NarrowsARangeToTheNearestEdges) {
  auto range = [](I2COORD point, int low, int high) {
    u_shape().cross_range(point, low, high);
    return std::pair(low, high);
  };
  EXPECT_EQ(range({15, 15}, -100, 100), std::pair(11, 19));
  EXPECT_EQ(range({15, 5}, -100, 100), std::pair(-100, 9));
  // Limits that are already closer than the edges are kept.
  EXPECT_EQ(range({15, 15}, 13, 14), std::pair(13, 14));
  EXPECT_EQ(range({40, 15}, -100, 100), std::pair(-100, 100));
}

// A box within the bay starts at the bay's floor, row 10. As soon as it also covers part of an
// arm, the arm's top at row 0 counts.
TEST(PolygonScanTest, TrimsBoxesToTheOutline) {
  I2BOX in_bay(12, -5, 18, 30);
  u_shape().trim_box_top(in_bay);
  u_shape().trim_box_bottom(in_bay);
  EXPECT_EQ(in_bay, I2BOX(12, 10, 18, 20));
  I2BOX over_arm(5, -5, 18, 15);
  u_shape().trim_box_top(over_arm);
  EXPECT_EQ(over_arm.top, 0);
}

TEST(PolygonScanTest, TakesTheProfilesOfRows) {
  TestPolygon outline{{4, 0}, {0, 4}, {8, 4}, {8, 2}, {6, 0}};
  // Seven entries for rows -1 to 5. Those the outline does not reach keep their initial value, so
  // the caller has to fill them beforehand.
  std::vector<int> left(7, 99), right(7, -99);
  outline.left_profile(-1, left);
  outline.right_profile(-1, right);
  EXPECT_EQ(left, (std::vector{99, 4, 3, 2, 1, 0, 99}));
  EXPECT_EQ(right, (std::vector{-99, 6, 7, 8, 8, 8, -99}));
}

// Row 0 is y = 5, where the box holds only the bay: low above high means no ink, and the far
// values give the walls at 10 and 20. Row 5 is y = 10, where ink fills the width of the box.
TEST(PolygonScanTest, FindsTheInkAroundABox) {
  std::vector<OUTLINE_EXTENT> rows(10), columns(6);
  u_shape().line_extents(Axis::horizontal, {12, 5, 18, 15}, rows);
  EXPECT_GT(rows[0].low, rows[0].high);
  EXPECT_EQ(rows[0].far_low, 10);
  EXPECT_EQ(rows[0].far_high, 20);
  EXPECT_EQ(rows[5].low, 12);
  EXPECT_EQ(rows[5].high, 18);
  u_shape().line_extents(Axis::vertical, {12, 5, 18, 15}, columns);
  EXPECT_EQ(columns[0].low, 10);
  EXPECT_EQ(columns[0].high, 15);
}

TEST(PolygonScanTest, GrowsABoxOverABandOfTheOutline) {
  TestPolygon outline{{10, 0}, {0, 20}, {40, 20}, {30, 0}};
  auto band = [&](int y1, int y2, int xmin, int xmax) {
    BandExtent extent{{y1, y2, xmin, xmax}, {}}, *const extents[] = {&extent};
    outline.subbox_tb_chop(extents);
    return extent.box;
  };
  // The left side is at x = 10 - y / 2 and the right one at 30 + y / 2. Both are furthest out at y
  // = 8, which gives 6 and 34.
  EXPECT_EQ(band(4, 8, -100, 100), I2BOX(6, 4, 34, 8));
  // The left edge lies beyond the limit: only the right one counts.
  EXPECT_EQ(band(4, 8, 20, 100), I2BOX(32, 4, 34, 8));
  polyvect_fix_subboxtbchop = 1;
  // With the switch on, the box starts at the limit of 20, although the left side lies beyond it.
  EXPECT_EQ(band(4, 8, 20, 100), I2BOX(20, 4, 34, 8));
  polyvect_fix_subboxtbchop = 0;
}

TEST(PolygonScanTest, GivesEachBandItsBoxWhenSomeAreTallerThanOthers) {
  TestPolygon outline{{10, 0}, {0, 20}, {40, 20}, {30, 0}};
  // The tall band starts first but ends after the two that follow, so bands cannot simply be
  // finished in the order in which they begin.
  BandExtent tall{{2, 18, 0, 50}, {}}, upper{{4, 8, 0, 50}, {}}, lower{{12, 16, 0, 20}, {}}, below{{30, 34, 0, 50}, {}};
  BandExtent* const extents[] = {&tall, &upper, &lower, &below};
  outline.subbox_tb_chop(extents);
  EXPECT_EQ(tall.box, I2BOX(1, 2, 39, 18));
  EXPECT_EQ(upper.box, I2BOX(6, 4, 34, 8));
  // The right side is beyond the limit of 20, so the box spans only the left side, from x = 4 at y
  // = 12 to x = 2 at y = 16.
  EXPECT_EQ(lower.box, I2BOX(2, 12, 4, 16));
  EXPECT_TRUE(below.box.is_empty());
}

}  // namespace
}  // namespace tevk
