/*
 * Checks the sums and ranges that chains give when projected onto rows or slanted directions.
 * Traced outlines add their ink into arrays shared by the whole picture, so the totals can be
 * compared with a pixel count of each row. Small hand-made chains show the ranges with values that
 * can be followed by hand.
 */
#include <gtest/gtest.h>

#include <climits>
#include <numeric>

#include "host/image/bit_rows.h"
#include "tests/engine/model/groups/drawn_letters.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

TEST(ChainProjectionTest, AddsUpTheInkOfRows) {
  // Rings in each other, and a dot.
  CImage image = painted_image(80, 80, [](double x, double y) {
    const double distance = std::max(std::abs(x - 40), std::abs(y - 36));
    return (distance > 24 && distance < 32) || (distance > 8 && distance < 16) || (x < 3 && y > 76);
  });
  const I2BOX frame(12, 20, 41, 60);
  std::vector<int> rows(80), outer(80), in_box(frame.height()), without_inner(frame.height());
  for (const auto& outline : traced(image)) {
    outline->add_row_projection(0, true, rows);
    // Without the nested outlines the outer ring counts as solid, which gives its full width of 64
    // in row 36.
    outline->add_row_projection(0, false, outer);
    outline->add_row_projection_in_box(frame, 3, in_box);
    outline->add_row_projection_in_box(frame, 1, without_inner);
  }
  for (int y = 0; y < 80; ++y) EXPECT_EQ(rows[y], count_ink(image.row(y), 0, 80)) << y;
  EXPECT_EQ(outer[36], 64);
  for (int y = frame.top; y < frame.bottom; ++y) {
    EXPECT_EQ(in_box[y - frame.top], count_ink(image.row(y), frame.left, frame.right)) << y;
  }
  // Index 16 is row 36. One level of nesting takes in the outer ring's hole but not the inner
  // ring, and the frame cuts the ring's 8 to 16 down to 12 to 16.
  EXPECT_EQ(without_inner[16], 4);
}

TEST(ChainProjectionTest, MeasuresTheWidthAboveOrBelowADivision) {
  // Two legs of 4 and 6 pixels under a bar.
  const auto legs =
      make_chain({0, 0}, std::string(12, 'S') + "EEEE" + std::string(6, 'N') + "EEEEEEEEEE" + std::string(6, 'S') +
                             "EEEEEE" + std::string(12, 'N') + std::string(20, 'W'));
  EXPECT_EQ(legs->row_run_width(legs->box, 1, 2), 20);
  EXPECT_EQ(legs->row_run_width(legs->box, 1, 1), 20);
  // Below the bar the legs count 4 + 6, without the gap between them.
  EXPECT_EQ(legs->row_run_width(legs->box, 2, 1), 10);
  const auto hole = make_chain({0, 0}, "EEESSSWWWNNN");
  EXPECT_EQ(hole->row_run_width(hole->box, 1, 2), 3);
  // A hole runs the other way round, yet its width comes out positive.
  EXPECT_EQ(hole->row_run_width(hole->box, 2, 1), 3);
}

TEST(ChainProjectionTest, FindsRangesAlongSlantedDirections) {
  const auto box = make_rectangle({2, 10, 6, 13});
  const VALUE_RANGE range = box->projection_range({10, 1});
  // A vertex counts as x - 10 * y here, so the minimum is at (2, 13) and the maximum at (6, 10).
  EXPECT_EQ(range.min, 2 - 130);
  EXPECT_EQ(range.max, 6 - 100);
  EXPECT_EQ(box->projection_range_in_rows({10, 1}, 12, 20).max, 6 - 120);
  const VALUE_RANGE none = box->projection_range_in_rows({10, 1}, 14, 20);
  EXPECT_GT(none.min, none.max);

  // (3, 12) lies on the slanted row of (0, 11). What lies outside the rows goes into the first and the last.
  std::vector<int> mins(2, INT_MAX), maxs(2, INT_MIN);
  make_chain({0, 10}, "SSSEEENNNWWW")->projection_profile({4, 1}, -44, mins, maxs);
  // Along the slant a vertex counts as 4 * x + y. The first row runs from (0, 10) to (3, 12), thus
  // 10 to 24, and the second from (0, 12) to (3, 13), thus 12 to 25.
  EXPECT_EQ(mins, (std::vector{10, 12}));
  EXPECT_EQ(maxs, (std::vector{12 + 12, 12 + 13}));
}

}  // namespace
}  // namespace tevk
