/*
 * Hands small bitmaps, spelled out as text or filled row by row, to the function that cuts off a
 * top part and to the one that straightens slanting strokes, and checks the size and pixels of
 * what comes back.
 */
#include "engine/fwx/cell_bitmap.h"

#include <gtest/gtest.h>

#include "tests/engine/fwx/drawn_bitmap.h"

namespace tevk {
namespace {

TEST(CellBitmap, CutsOffWhatStandsAboveAGapOrWaist) {
  // The two rows above the empty one come back. The width is 2 and not 4 because the blank columns
  // at their left are dropped.
  const FWX_BITMAP dot = fwx_bitmap_cut_top(drawn({"..##", "..##", "....", ".###", "..##", "..##", "..##", ".###"}));
  EXPECT_EQ(dot.width, 2);
  EXPECT_EQ(dot.height, 2);
  const FWX_BITMAP accent = fwx_bitmap_cut_top(drawn({"####", "####", ".#..", "####", "####", "####", "####", "####"}));
  EXPECT_EQ(accent.height, 3) << "with the waist";
  EXPECT_TRUE(fwx_bitmap_cut_top(drawn({"####", "####", "####", "####", "####", "####"})).empty());
  EXPECT_TRUE(fwx_bitmap_cut_top({}).empty());
}

TEST(CellBitmap, SetsSlantingStrokesUpright) {
  FWX_BITMAP stroke(20, 40);  // a column to the right each 40 rows
  // Rows 0 to 19 have their ink in columns 11 to 14, the others in 10 to 13.
  for (int y = 0; y < stroke.height; ++y) std::fill_n(stroke.row(y) + (y < 20 ? 11 : 10), 4, 1);
  const FWX_BITMAP upright = fwx_bitmap_deslant(stroke);
  EXPECT_EQ(upright.width, 19);
  EXPECT_LT(upright.height, 20) << "more than half of the rows go";
  EXPECT_GT(upright.height, 12);
  EXPECT_EQ(upright.row(0)[10], upright.row(upright.height - 1)[10]);
}

}  // namespace
}  // namespace tevk
