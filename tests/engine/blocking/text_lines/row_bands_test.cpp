/*
 * Checks that find_region_skew_lines measures the slope of a region and makes one text line of
 * each row. Level, falling and rising rows are tried, always with a wide group below them that
 * must become a line of its own.
 */
#include "engine/blocking/text_lines/row_bands.h"

#include <gtest/gtest.h>

#include "engine/blocking/text_lines/band_assignment.h"
#include "engine/model/outlines/chain_outline.h"
#include "tests/engine/blocking/block_rows.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

TEST(RowBandsTest, LinesFollowTheSlopeOfTheirRegion) {
  for (const double slope : {0.0, 0.05, -0.05}) {
    std::vector<BlockRow> rows;
    for (int i = 0; i < 5; ++i) rows.push_back({.bottom = 300 + 60 * i, .count = 40, .slope = slope});
    BlockRegion region(rows);
    region.add({100, 700, 200, 730});  // a line by itself, of letters that touch
    for (CHAR_GROUP* group : region.groups) {
      POLY_STEP* outline = make_rectangle(group->box).release();
      region.add_child(outline);
      group->outlines.append_at_end(outline);
    }
    ISLIST<POLY_REGN> regions;
    regions.append_at_end(&region);

    EXPECT_NEAR(find_region_skew_lines(regions, 300), slope, 0.005);
    ASSERT_EQ(region.text_lines.size(), 6u) << slope;
    for (int i = 0; i < 5; ++i) {
      EXPECT_EQ(region.bk_line(i).members.size(), 40u) << slope;
      // The baseline is compared at column 0, 100 columns before the rows begin. With a slope of
      // 0.05 the row at 300 is expected at 300 - 5 = 295.
      EXPECT_NEAR(region.bk_line(i).baseline, 300 + 60 * i - 100 * slope, 4) << slope;
    }
    EXPECT_EQ(region.bk_line(5).members.size(), 1u) << slope;
  }
}

}  // namespace
}  // namespace tevk
