/*
 * Outlines given as a start and a list of steps are cut into upright rectangles, and the
 * arithmetic on single rectangles is checked beside that. Each shape is walked in both directions
 * from the same corner, and the result must not depend on the direction. Rectangles exclude their
 * right and bottom ends, so two that merely touch share nothing.
 */
#include "engine/model/outlines/polygon_rects.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/model/regions/rect_area.h"

namespace tevk {
namespace {

using Rects = std::vector<tagRECT>;

/// The steps of an outline through the corners, in their order or against it.
std::vector<I2COORD> steps_through(std::vector<I2COORD> corners, bool reversed) {
  // The first corner stays in place, because the callers pass it as the start for both directions.
  if (reversed) std::reverse(corners.begin() + 1, corners.end());
  std::vector<I2COORD> steps;
  // The index wraps round, so the last step leads back to the first corner and closes the outline.
  for (std::size_t i = 0; i < corners.size(); ++i) steps.push_back(corners[(i + 1) % corners.size()] - corners[i]);
  return steps;
}

// The rectangles come in order of their top, then from left to right, and are compared in that
// order. The slanted side runs from x = 4 to 9 in rows 5 to 10 and is covered at its full width of
// 9.
TEST(PolygonRects, CoverAnOutlineFromTopToBottom) {
  struct {
    const char* shape;
    std::vector<I2COORD> corners;
    Rects rects;
  } cases[] = {
      {"rectangle", {{2, 3}, {2, 9}, {8, 9}, {8, 3}}, {{2, 3, 8, 9}}},
      {"L", {{0, 0}, {0, 10}, {8, 10}, {8, 6}, {3, 6}, {3, 0}}, {{0, 0, 3, 6}, {0, 6, 8, 10}}},
      {"U",
       {{0, 0}, {0, 10}, {9, 10}, {9, 0}, {6, 0}, {6, 7}, {3, 7}, {3, 0}},
       {{0, 0, 3, 7}, {6, 0, 9, 7}, {0, 7, 9, 10}}},
      {"one arm goes on beside a notch",
       {{0, 0}, {0, 9}, {9, 9}, {9, 6}, {5, 6}, {5, 3}, {9, 3}, {9, 0}, {3, 0}, {3, -3}, {0, -3}},
       {{0, -3, 3, 0}, {0, 0, 9, 3}, {0, 3, 5, 6}, {0, 6, 9, 9}}},
      {"slanted side", {{0, 0}, {0, 10}, {9, 10}, {4, 5}, {4, 0}}, {{0, 0, 4, 5}, {0, 5, 9, 10}}},
  };
  for (const auto& c : cases) {
    for (bool reversed : {false, true}) {
      EXPECT_EQ(polygon_to_rects(c.corners[0], steps_through(c.corners, reversed)), c.rects) << c.shape << reversed;
    }
  }
}

// An outline with one span in every row needs just one rectangle for each change of width: here
// columns 3 to 6 above and 0 to 9 below.
TEST(PolygonRects, AreBandsWhereNoRowIsEnteredTwice) {
  std::vector<I2COORD> corners = {{3, 0}, {3, 4}, {0, 4}, {0, 9}, {9, 9}, {9, 4}, {6, 4}, {6, 0}};
  for (bool reversed : {false, true}) {
    EXPECT_EQ(band_rects(corners[0], steps_through(corners, reversed)), (Rects{{3, 0, 6, 4}, {0, 4, 9, 9}}))
        << reversed;
  }
}

TEST(RectArea, IsWhatRectanglesShare) {
  tagRECT rect{0, 0, 10, 10};
  // Columns 8 to 10 and rows 7 to 10 are shared, which is 2 * 3.
  EXPECT_EQ(rect_overlap_area(rect, {8, 7, 20, 20}), 6);
  EXPECT_EQ(rect_overlap_area(rect, {10, 0, 20, 10}), 0);
  EXPECT_FALSE(rect_array_hit(rect, Rects{{10, 0, 20, 10}, {0, -5, 10, 0}}));

  // What remains is a strip above, the pieces to the left and right of the cut, and a strip below.
  EXPECT_EQ(rect_subtract(rect, {3, 4, 5, 6}), (Rects{{0, 0, 10, 4}, {0, 4, 3, 6}, {5, 4, 10, 6}, {0, 6, 10, 10}}));
  EXPECT_EQ(rect_subtract(rect, {-5, 4, 20, 20}), (Rects{{0, 0, 10, 4}}));
  EXPECT_EQ(rect_subtract(rect, {10, 0, 20, 10}), (Rects{rect}));
  // The gaps in x and y are added: 3 + 4 = 7 for the second rectangle, against 20 for the first.
  EXPECT_EQ(rect_min_edge_distance(rect, Rects{{0, 30, 9, 40}, {13, 14, 20, 20}}), 7);
  EXPECT_EQ(rect_min_edge_distance(rect, Rects{{9, 9, 20, 20}}), 0);
  EXPECT_TRUE(rect_subtract(rect, {-1, -1, 11, 11}).empty());
}

}  // namespace
}  // namespace tevk
