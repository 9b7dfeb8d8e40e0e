/*
 * Draws small shapes and checks the feature vector made from them: contour directions in nine
 * zones first, then a value for the contour length, then bays in groups of nine. Shapes that can't
 * be a character must give no vector at all.
 */
#include "engine/fwx/networks/cell_features.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <span>
#include <string>

#include "tests/engine/fwx/drawn_bitmap.h"

namespace tevk {
namespace {

TEST(CellFeatures, ContoursHaveDirectionsAndALength) {
  const auto square = fwx_features(drawn({"#########", "#########", "#########", "#########", "#########", "#########",
                                          "#########", "#########", "#########"}));
  ASSERT_TRUE(square);
  // Zones lie row by row with 8 directions each, so zone (1, 2) starts at 5 * 8 = 40 and the nine
  // fill 0 to 71.
  const auto zone = [&](int row, int column) { return std::span(*square).subspan((3 * row + column) * 8, 8); };
  EXPECT_EQ(std::ranges::max_element(zone(0, 1)) - zone(0, 1).begin(), 0) << "along the top to the right";
  EXPECT_EQ(std::ranges::max_element(zone(1, 2)) - zone(1, 2).begin(), 6) << "down the right side";
  EXPECT_EQ(std::ranges::max(zone(1, 1)), 0) << "no contour in the middle";
  // A 9 by 9 square has 4 * 8 = 32 border points; 1632 / 18 is cut to 90, and 1 makes 91.
  EXPECT_EQ((*square)[72], 51 * 32 / 18 + 1) << "32 points, 9 rows";
}

TEST(CellFeatures, BaysShowOnTheSideThatTheyOpenTo) {
  const auto letter = fwx_features(drawn({"########", "#.......", "#.......", "#.......", "#.......", "########"}));
  ASSERT_TRUE(letter);
  const auto sum = [&](int from) { return std::accumulate(letter->begin() + from, letter->begin() + from + 9, 0); };
  EXPECT_GT(sum(73), 300);
  EXPECT_EQ(sum(82), 0);
}

TEST(CellFeatures, SpecksHaveNone) {
  EXPECT_TRUE(fwx_features(drawn({"##", "##"}))) << "small marks are enlarged";
  EXPECT_FALSE(fwx_features(drawn({"....", "....", "...."})));
  EXPECT_FALSE(fwx_features({}));
  FWX_BITMAP many(30, 30);
  for (int y = 0; y < 30; ++y) {
    // Squares of 4 by 4 with gaps of 2 repeat every 6 pixels, five each way.
    for (int x = 0; x < 30; ++x) many.row(y)[x] = x % 6 < 4 && y % 6 < 4;
  }
  EXPECT_FALSE(fwx_features(many)) << "25 contours are no character";
}

}  // namespace
}  // namespace tevk
