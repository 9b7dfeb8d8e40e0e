/*
 * Checks two steps on lists of rectangles with tables of cases: cutting obstacles out of them, and
 * then dropping or joining what is too small. Both write chains, in which a top of kGoesOn means
 * that the rectangle starts at the bottom of the one before it. The order of a list is therefore
 * part of its meaning, and the results are compared in order.
 */
#include "engine/model/regions/rect_sets.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

using Rects = std::vector<tagRECT>;

TEST(RectSetsTest, CutsObstaclesOut) {
  struct {
    const char* what;
    Rects rects;
    Rects obstacles;
    Rects left;
    bool is_cut;
  } cases[] = {
      {"no obstacles", {{0, 0, 20, 20}}, {}, {{0, 0, 20, 20}}, false},
      {"obstacle within the margin's reach", {{5, 9, 20, 20}}, {{5, 0, 20, 7}}, {{5, 9, 20, 20}}, false},
      {"obstacle in the middle",
       {{0, 0, 20, 20}},
       {{9, 9, 11, 11}},
       {{0, 0, 20, 7}, {0, kGoesOn, 8, 13}, {0, kGoesOn, 20, 20}, {12, 7, 20, 13}},
       true},
      {"all covered", {{0, 0, 20, 20}}, {{1, 2, 10, 18}, {10, 0, 20, 20}}, {}, true},
      {"stacked pieces join", {{0, 0, 20, 10}, {0, 10, 20, 20}}, {{1, 0, 20, 20}}, {}, true},
      {"what isn't cut is chained too",
       {{30, 5, 40, 10}, {0, 0, 20, 10}, {0, 10, 20, 20}},
       {{35, 0, 50, 20}},
       {{0, 0, 20, 20}, {30, 5, 34, 10}},
       true},
  };
  for (const auto& c : cases) {
    // Obstacles grow by 1 sideways and by 2 up and down before they cut. The one in the middle,
    // {9, 9, 11, 11}, thus takes out {8, 7, 12, 13}. One that ends at 7 reaches just to 9, where
    // the rectangle begins, so nothing is cut.
    CutRects cut = rects_combine(c.rects, c.obstacles, 1, 2);
    EXPECT_EQ(cut.rects, c.left) << c.what;
    EXPECT_EQ(cut.is_cut, c.is_cut) << c.what;
  }
}

TEST(RectSetsTest, ShapesRectanglesByTheirNeighbours) {
  // Only 2 high where 5 is asked for, so it lasts only where it can join a neighbour above or
  // below.
  const tagRECT low{0, 10, 30, 12};
  struct {
    const char* what;
    Rects rects;
    Rects shaped;
  } cases[] = {
      {"nothing", {}, {}},
      {"low and alone", {low}, {}},
      {"low below a neighbour of its width", {{0, 0, 30, 10}, low}, {{0, 0, 30, 12}}},
      {"low below a wider neighbour", {{-5, -10, 40, 10}, low}, {{-5, -10, 40, 10}, {0, kGoesOn, 30, 12}}},
      {"low below a neighbour over its left third", {{0, 0, 10, 10}, low}, {{0, 0, 10, 12}}},
      {"low between neighbours that leave a gap",
       {{-5, 0, 8, 10}, {20, 12, 40, 20}, {6, 12, 12, 20}, low},
       {{-5, 0, 8, 10}, {0, kGoesOn, 12, 12}, {6, kGoesOn, 12, 20}, {20, 10, 30, 12}, {20, kGoesOn, 40, 20}}},
      {"narrow", {{0, 0, 4, 10}, {20, 0, 30, 60}}, {}},
      {"chains are read and written",
       {{0, 0, 30, 10}, {0, kGoesOn, 20, 20}, {10, kGoesOn, 40, 30}},
       {{0, 0, 30, 10}, {0, kGoesOn, 20, 20}, {10, kGoesOn, 40, 30}}},
      {"a first rectangle that goes on from nothing", {{0, kGoesOn, 30, 10}, {0, kGoesOn, 30, 20}}, {{0, 10, 30, 20}}},
  };
  for (const auto& c : cases) {
    // In the narrow case the first is 4 wide, less than 5, and the second is 60 high, more than 4
    // times its width of 10. In the case with a gap, nothing covers x from 12 to 20, so that part
    // of the low rectangle is lost.
    EXPECT_EQ(rects_rebuild(c.rects, {.width = 5, .height = 5, .slimness = 4}), c.shaped) << c.what;
  }
  // A slimness of 0 sets no limit: 100 times as high as wide is still kept.
  EXPECT_EQ(rects_rebuild(Rects{{0, 0, 5, 500}}, {.width = 5, .height = 5, .slimness = 0}), (Rects{{0, 0, 5, 500}}));
}

}  // namespace
}  // namespace tevk
