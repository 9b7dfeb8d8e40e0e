/*
 * Checks how chains are recognised as frames and turned into polygons of fewer sides. Helpers
 * build squares with cut corners and discs as closed chains, always in the direction of an outer
 * border. The polygons come back as offsets from vertex to vertex, which set_steps turns into an
 * outline whose area, box and side count can be compared with the chain.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "tests/engine/model/outlines/chains.h"
#include "tests/engine/model/outlines/polygons.h"

namespace tevk {
namespace {

std::string repeated(int count, std::string_view path) {
  std::string result;
  for (int i = 0; i < count; ++i) result += path;
  return result;
}

/// A square frame of which each corner is cut off over `cut` pixels.
std::unique_ptr<POLY_STEP> cut_square(int size, int cut) {
  // Each cut takes its length from both ends of a side, so 900 with cuts of 45 leaves 810. A cut
  // of 0 gives a plain square, and cuts of more than half the size would make this negative.
  const int side = size - 2 * cut;
  return make_chain({0, cut}, repeated(side, "S") + repeated(cut, "SE") + repeated(side, "E") + repeated(cut, "EN") +
                                  repeated(side, "N") + repeated(cut, "NW") + repeated(side, "W") +
                                  repeated(cut, "WS"));
}

std::unique_ptr<POLY_STEP> disc(int radius) {
  std::string path;
  int x = -radius, y = 0;
  for (int i = 1; i <= 720; ++i) {
    // Goes round in half degrees from the leftmost point. As y grows downwards, the falling angle
    // passes the bottom first, which makes this an outer border, and step 720 closes it.
    double angle = M_PI - i * M_PI / 360;
    int to_x = static_cast<int>(std::lround(radius * std::cos(angle)));
    int to_y = static_cast<int>(std::lround(radius * std::sin(angle)));
    // Rounded points can lie apart in both directions, so the gap is filled with unit steps, first
    // upright and then level.
    for (; y != to_y; y += to_y > y ? 1 : -1) path += to_y > y ? 'S' : 'N';
    for (; x != to_x; x += to_x > x ? 1 : -1) path += to_x > x ? 'E' : 'W';
  }
  return make_chain({500 - radius, 500}, path);
}

TEST(ChainPolygonTest, TellsFramesFromOtherShapes) {
  int sides = 0;
  EXPECT_TRUE(make_rectangle({0, 0, 100, 40})->is_box_frame({2, 2}, &sides));
  EXPECT_EQ(sides, 4);
  EXPECT_FALSE(disc(100)->is_box_frame({7, 7}, &sides));
  // The call also sets the count on failure, or the 4 from the rectangle would still be here.
  EXPECT_EQ(sides, 0);
  EXPECT_FALSE(make_rectangle({0, 0, 100, 9})->is_box_frame({50, 50}));

  // A rule that goes on from a box, and a step that is too wide for one
  const auto with_tail = [](int width) {
    const auto go = [](char way, int steps) { return std::string(steps, way); };
    // A 400 by 300 box whose right end goes on downwards for 60 pixels. Both widths return to the
    // start, as 400 - width and width add up to the top side.
    return make_chain({0, 0},
                      go('S', 300) + go('E', 400 - width) + go('S', 60) + go('E', width) + go('N', 360) + go('W', 400));
  };
  EXPECT_TRUE(with_tail(3)->is_box_frame({10, 10}));
  EXPECT_FALSE(with_tail(200)->is_box_frame({10, 10}));

  EXPECT_FALSE(cut_square(900, 0)->is_rounded_frame());
  EXPECT_TRUE(cut_square(900, 45)->is_rounded_frame());
  EXPECT_FALSE(cut_square(190, 45)->is_rounded_frame());
}

TEST(ChainPolygonTest, ApproximatesWithinTheScale) {
  // The top side comes in two parts, 49 and 1, and the offsets add up to zero.
  EXPECT_EQ(make_rectangle({0, 0, 50, 30})->approximate_polygon(16),
            (std::vector<I2COORD>{{0, 30}, {50, 0}, {0, -30}, {-49, 0}, {-1, 0}}));
  EXPECT_EQ(make_chain({3, 3}, "SENW")->approximate_polygon(16), std::vector<I2COORD>{I2COORD()});
  EXPECT_EQ(POLY_STEP().approximate_polygon(16), std::vector<I2COORD>{I2COORD()});

  // Dents are bridged, bulges are followed.
  auto dented =
      make_chain({0, 0}, repeated(100, "S") + repeated(20, "EEEEEEENEEES") + repeated(100, "N") + repeated(200, "W"));
  POLY_VECT polygon;
  polygon.set_steps(dented->start, dented->approximate_polygon(16));
  EXPECT_LE(polygon.step_count, 8);
  // The 20 notches of 3 pixels leave the chain an area of 19940, so a polygon that followed them
  // would miss this range.
  EXPECT_NEAR(polygon.area, 200 * 100, 20);
  auto circle = disc(200);
  polygon.set_steps(circle->start, circle->approximate_polygon(16));
  EXPECT_LT(polygon.step_count, circle->step_count / 10);
  // Bridging may add area but not cut ink off: each vertex of the disc has to stay in the polygon
  // or on its edge.
  for (ChainStep step : circle->steps()) EXPECT_NE(polygon.contains_point({step.x, step.y}), 0);
}

TEST(RegionPolygonTest, FramesBecomeRectangles) {
  struct {
    const char* shape;
    std::unique_ptr<POLY_STEP> chain;
    bool is_rectangle;
  } cases[] = {
      {"rectangle", make_rectangle({10, 20, 310, 420}), true},
      {"frame with rough corners", cut_square(900, 5), true},
      {"frame with cut corners", cut_square(900, 45), false},
      {"disc", disc(200), false},
  };
  for (const auto& c : cases) {
    POLY_VECT outline;
    // Set by hand so that the check below can tell a copied depth from a fresh one.
    c.chain->depth = 3;
    int steps = chain_to_region_polygon(outline, *c.chain, 8, 2);
    EXPECT_EQ(steps == 4, c.is_rectangle) << c.shape << steps;
    EXPECT_EQ(outline.depth, 3);
    EXPECT_NEAR(outline.area, c.chain->area, c.chain->area / 100) << c.shape;
  }
}

TEST(ChainPolygonTest, GridsTakeCellsInWhole) {
  POLY_VECT polygon;
  polygon.set_steps({}, make_rectangle({3, 5, 45, 30})->approximate_polygon_on_grid(16, 1));
  // The sides move outwards to multiples of 16: 45 goes to 48 and 30 to 32, while 3 and 5 go to 0.
  EXPECT_EQ(polygon.box, I2BOX(0, 0, 48, 32));
  EXPECT_EQ(polygon.area, 48 * 32);
  EXPECT_TRUE(make_rectangle({3, 5, 6, 8})->approximate_polygon_on_grid(16, 1).size() <= 4);
}

}  // namespace
}  // namespace tevk
