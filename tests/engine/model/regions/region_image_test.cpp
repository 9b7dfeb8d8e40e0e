#include "engine/model/regions/region_image.h"

#include <gtest/gtest.h>

#include "tests/engine/model/outlines/polygons.h"

namespace tevk {
namespace {

TEST(RegionImage, ScansAreNowhereFlat) {
  // Colours change with each pixel on the left, and every 20 pixels on the right.
  CImage image(200, 40, 8);
  for (int y = 0; y < 40; ++y) {
    for (int x = 0; x < 200; ++x) image.row(y)[x] = static_cast<uint8_t>(x < 100 ? x % 7 : x / 20);
  }
  EXPECT_TRUE(is_scanned_image(PIXELS(&image), TestPolygon{{-5, 0}, {-5, 50}, {90, 50}, {90, 0}}));
  EXPECT_FALSE(is_scanned_image(PIXELS(&image), TestPolygon{{100, 0}, {100, 40}, {205, 40}, {205, 0}}));
}

}  // namespace
}  // namespace tevk
