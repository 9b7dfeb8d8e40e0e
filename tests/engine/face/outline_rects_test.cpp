/*
 * Splits an L and a U into rectangles through Poly2Shapet and compares their number and total
 * area, with the corners listed in both directions.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/face/exports.h"
#include "tests/engine/model/outlines/polygons.h"

namespace tevk {
namespace {

TEST(Exports, HandsOutTheRectanglesOfAnOutline) {
  struct {
    const char* shape;
    std::vector<I2COORD> corners;
    int count;
    // The L is 3 * 10 + 5 * 4 = 50, the U 9 * 10 less a gap of 3 * 7, which is 69.
    int area;
  } cases[] = {
      {"L", {{0, 0}, {0, 10}, {8, 10}, {8, 6}, {3, 6}, {3, 0}}, 2, 50},
      {"U", {{0, 0}, {0, 10}, {9, 10}, {9, 0}, {6, 0}, {6, 7}, {3, 7}, {3, 0}}, 3, 69},
  };
  for (auto& c : cases) {
    for (int way : {0, 1}) {
      TestPolygon outline(c.corners);
      tagRECT* rects = nullptr;
      ASSERT_EQ(Poly2Shapet(&outline, &rects), c.count) << c.shape << way;
      int area = 0;
      for (int i = 0; i < c.count; ++i) area += rects[i].width() * rects[i].height();
      EXPECT_EQ(area, c.area) << c.shape << way;
      // The array belongs to the caller.
      delete[] rects;
      std::ranges::reverse(c.corners);
    }
  }
}

}  // namespace
}  // namespace tevk
