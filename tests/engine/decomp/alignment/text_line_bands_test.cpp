/*
 * Checks the band of rows that each group gets from the text line it stands in. `find_bands` does
 * the whole sequence: find the groups, file them in a grid, build the width map, and compute the
 * bands from that map. The tests then look at single groups by their top left corner and compare
 * band, rows, scores and mark.
 */
#include "engine/decomp/alignment/text_line_bands.h"

#include <gtest/gtest.h>

#include "engine/params/decomp.h"
#include "tests/engine/decomp/groups/group_page.h"

namespace tevk {
namespace {

/// Finds the bands of all groups on the page.
void find_bands(ClumpPage& page, int dpi = 300) {
  page.find_clumps();
  CLUMP_BUCKETS grid(page.box(), dpi);
  // `refill` files specks too, which `fill` would leave on the page's list.
  grid.refill(page.clumps);
  grid.build_width_map();
  compute_clump_bands(grid);
  // The rows are copied out before draining and put back by position afterwards. This relies on
  // `drain` returning the groups in the order in which the grid lists them, with none left out.
  std::vector<LineRows> rows;
  for (const CHAR_GROUP* clump : grid.clumps()) rows.push_back(clump->rows);
  grid.drain(page.clumps);
  for (auto row = rows.begin(); CHAR_GROUP * clump : page.clumps) clump->rows = *row++;
}

TEST(TextLineBandTest, EverythingInALineGetsTheLinesBand) {
  ClumpPage page(700, 200);
  const Face face = serif(24);
  const int baselines[] = {60, 110};
  // No letter here has a separate dot, so each character is one group: 29 a line, with the comma
  // and the full stop.
  for (int baseline : baselines) face.draw(page.image, 20, baseline, U"some men are never sure, as we know.");
  const int x_height = face.ink_box(U'x')->height();
  find_bands(page);
  ASSERT_EQ(page.clumps.size(), 2u * 29);
  for (const CHAR_GROUP* clump : page.clumps) {
    const int baseline = baselines[clump->box.centre().y > 80];
    EXPECT_NEAR(clump->band_bottom, baseline, 6) << clump->box.left;
    EXPECT_NEAR(clump->band_top, baseline - x_height, 10) << clump->box.left;
    EXPECT_EQ(clump->rows.top, clump->band_top);
    EXPECT_EQ(clump->rows.second, clump->band_bottom);
    EXPECT_EQ(clump->band_mark, kBandUnknown);
  }
}

TEST(TextLineBandTest, WhatStandsAloneHasNoLine) {
  ClumpPage page(300, 300);
  page.ink(100, 100, 9, 5);
  page.ink(200, 200, 5, 17);  // high enough to be a line by itself
  find_bands(page);
  const CHAR_GROUP& speck = page.clump(100, 100);
  // The band is empty, top and bottom both being the middle row of the speck: 100 + 5 / 2 = 102.
  EXPECT_EQ(speck.band_top, 102);
  EXPECT_EQ(speck.band_bottom, 102);
  EXPECT_EQ(speck.align_score, -1);
  EXPECT_EQ(speck.nbr_score, -1);
  EXPECT_EQ(speck.band_mark, 0);
  const CHAR_GROUP& bar = page.clump(200, 200);
  EXPECT_EQ(bar.band_top, 200);
  EXPECT_EQ(bar.band_bottom, 217);
  EXPECT_EQ(bar.band_mark, kBandUnknown);
}

TEST(TextLineBandTest, GapsHaveARowAtAnyResolution) {
  ClumpPage page(40, 40);
  for (int x = 4; x < 40; x += 6) page.ink(x, 20, 1, 1);
  // At 10 dpi a twentieth of an inch is half a pixel, so sizes derived from the resolution can
  // round down to nothing.
  find_bands(page, 10);
  EXPECT_EQ(page.clumps.size(), 6u);
}

TEST(TextLineBandTest, LowLinesGrowTowardsTheDenserSide) {
  for (const bool ink_above : {false, true}) {
    ClumpPage page(300, 200);
    for (int x = 100; x < 200; x += 14) {
      page.ink(x, 100, 10, 10);
      if (ink_above) page.ink(x, 84, 10, 3);
    }
    find_bands(page);
    const CHAR_GROUP& middle = page.clump(142, 100);
    // The squares are 10 high, so the band has to grow by 6 rows or more, and it must still cover
    // rows 100 to 110.
    EXPECT_GE(middle.band_bottom - middle.band_top, 16);
    EXPECT_LE(middle.band_top, 100);
    EXPECT_GE(middle.band_bottom, 110);
  }
}

TEST(TextLineBandTest, CanKeepTheGroupsOwnBox) {
  ClumpPage page(300, 200);
  for (int x = 100; x < 200; x += 14) page.ink(x, 100, 10, 12);
  _makeline_fix_29 = 1;
  find_bands(page);
  // The switch is global and is reset before the checks, so that later tests run without it. With
  // it set, the band stays at the box's 100 to 112 while `rows` is still widened.
  _makeline_fix_29 = 0;
  const CHAR_GROUP& middle = page.clump(142, 100);
  EXPECT_EQ(middle.band_top, 100);
  EXPECT_EQ(middle.band_bottom, 112);
  EXPECT_GE(middle.rows.second - middle.rows.top, 16);
}

}  // namespace
}  // namespace tevk
