/*
 * Scales random bitmaps up and down and holds the result against the exact ink under each scaled
 * pixel. No threshold is prescribed: the test gathers the least ink under a black pixel and the
 * most under a white one, and the two must not meet.
 */
#include "engine/fwx/ink_scaling.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace tevk {
namespace {

/// How much of the ink a scaled pixel covers, pixel by pixel.
int covered_ink(const FWX_BITMAP& bitmap, int x, int y, int width, int height) {
  // Both pixels are laid on an axis of size * scale units, so the overlap stays a whole number.
  // From 5 pixels to 12, pixel 0 spans 0 to 12 and scaled pixel 2 spans 10 to 15: they share 2.
  const auto shared = [](int pixel, int scale, int scaled, int size) {
    return std::max(0, std::min((pixel + 1) * scale, (scaled + 1) * size) - std::max(pixel * scale, scaled * size));
  };
  int ink = 0;
  for (int row = 0; row < bitmap.height; ++row) {
    for (int column = 0; column < bitmap.width; ++column) {
      if (bitmap.row(row)[column] == 0) continue;
      ink += shared(column, width, x, bitmap.width) * shared(row, height, y, bitmap.height);
    }
  }
  return ink;
}

TEST(InkScaling, ABlackPixelCoversMoreInkThanAnyWhiteOne) {
  std::mt19937 random(1);
  const struct {
    int width, height, scaled_width, scaled_height;
  } cases[] = {{12, 12, 12, 12},  {30, 41, 12, 12}, {5, 9, 12, 12}, {70, 130, 12, 12},
               {200, 12, 12, 12}, {2, 40, 4, 80},   {40, 1, 120, 3}};
  for (const auto& [width, height, scaled_width, scaled_height] : cases) {
    FWX_BITMAP bitmap(width, height);
    std::ranges::generate(bitmap.pixels, [&] { return random() % 3 == 0; });
    const FwxInkRows scaled = fwx_ink_scale(bitmap, scaled_width, scaled_height);
    // A scaled pixel covers at most width * height units, so this start stays one too high if
    // nothing turns black, and the last check fails.
    int least_black = width * height + 1, most_white = 0;
    for (int y = 0; y < scaled_height; ++y) {
      for (int x = 0; x < scaled_width; ++x) {
        const int ink = covered_ink(bitmap, x, y, scaled_width, scaled_height);
        if (scaled.is_ink(x, y)) {
          least_black = std::min(least_black, ink);
        } else {
          most_white = std::max(most_white, ink);
        }
      }
    }
    EXPECT_LT(most_white, least_black) << width << " x " << height;
    EXPECT_LE(least_black, width * height) << "some are black";
  }
}

}  // namespace
}  // namespace tevk
