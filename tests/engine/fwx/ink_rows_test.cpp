/*
 * Compares FwxInkRows with a plain search over random bitmaps. Every pixel, and the nearest ink on
 * either side of it, must agree with the bitmap.
 */
#include "engine/fwx/ink_rows.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace tevk {
namespace {

TEST(InkRows, HoldThePixelsOfCellsOfAnyWidth) {
  std::mt19937 random(1);
  // Widths just below, at and above 64 and 128 catch mistakes where a row would spill into another
  // 64-bit word.
  for (const int width : {1, 7, 61, 62, 63, 64, 65, 130}) {
    FWX_BITMAP bitmap(width, 4);  // its last row stays white
    std::ranges::generate(bitmap.pixels.begin(), bitmap.pixels.end() - width, [&] { return random() % 16 == 0; });
    const FwxInkRows ink(bitmap);
    EXPECT_EQ(ink.bitmap().pixels, bitmap.pixels);
    const auto pixel = [&](int x, int y) { return x >= 0 && x < width && y >= 0 && bitmap.row(y)[x] != 0; };
    for (int y = 0; y < bitmap.height; ++y) {
      for (int x = 0; x < width; ++x) {
        EXPECT_EQ(ink.is_ink(x, y), pixel(x, y)) << width << ": " << x << ", " << y;
        // Both walks leave out x itself; without ink they end at -1 and at width.
        int before = x - 1, after = x + 1;
        while (before >= 0 && !pixel(before, y)) --before;
        while (after < width && !pixel(after, y)) ++after;
        EXPECT_EQ(ink.ink_before(x, y), before) << width << ": " << x << ", " << y;
        EXPECT_EQ(ink.ink_after(x, y), after) << width << ": " << x << ", " << y;
      }
      // Searches may start one step outside the row, so pixel 0 and the last one can be found too.
      EXPECT_EQ(ink.ink_after(-1, y), pixel(0, y) ? 0 : ink.ink_after(0, y));
      EXPECT_EQ(ink.ink_before(width, y), pixel(width - 1, y) ? width - 1 : ink.ink_before(width - 1, y));
    }
  }
}

}  // namespace
}  // namespace tevk
