/*
 * Outlines made of free steps are built, measured, tested against points, boxes and each other,
 * turned, and drawn into an image. Setting steps first brings them into a reduced form without
 * spikes or needless corners, and area, hole flag and box follow from that form. With y pointing
 * down, an outline that goes down first and then right has a positive area, and the opposite
 * direction makes a hole. One crooked polygon with a bay serves both for single points and for
 * many at once, whose answers must agree.
 */
#include "engine/model/outlines/vector_outline.h"

#include <gtest/gtest.h>

#include "engine/model/outlines/outline_ink.h"
#include "tests/engine/model/outlines/chains.h"
#include "tests/engine/model/outlines/polygons.h"
#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

using Steps = std::vector<I2COORD>;

Steps steps_of(const POLY_VECT& outline) { return {outline.steps().begin(), outline.steps().end()}; }

// Steps along one line are added up, also across the start. In the third case the last step
// cancels the first, so the start moves to (3,0). In the fifth, 3 + 2 - 4 - 1 + 3 leaves 3,
// although the sum is 0 on the way.
TEST(VectorOutlineTest, JoinsAndCancelsSteps) {
  struct Case {
    const char* what;
    Steps given;
    Steps kept;
    I2COORD start;
    int area;
    int perimeter;
  };
  const Case cases[] = {
      {"runs on", {{3, 0}, {2, 0}, {0, 4}, {-5, 0}, {0, -4}}, {{5, 0}, {0, 4}, {-5, 0}, {0, -4}}, {0, 0}, -20, 18},
      {"goes back", {{3, 0}, {-1, 0}, {0, 2}, {-2, 0}, {0, -2}}, {{2, 0}, {0, 2}, {-2, 0}, {0, -2}}, {0, 0}, -4, 8},
      {"spike at the start",
       {{3, 0}, {0, 2}, {4, 0}, {0, -2}, {-4, 0}, {-3, 0}},
       {{0, 2}, {4, 0}, {0, -2}, {-4, 0}},
       {3, 0},
       8,
       12},
      {"starts beyond a corner",
       {{5, 0}, {0, -2}, {-3, 0}, {0, 2}, {-2, 0}},
       {{3, 0}, {0, -2}, {-3, 0}, {0, 2}},
       {2, 0},
       6,
       10},
      {"spike within a spike",
       {{4, 0}, {0, 3}, {0, 2}, {0, -4}, {0, -1}, {0, 3}, {-4, 0}, {0, -3}},
       {{4, 0}, {0, 3}, {-4, 0}, {0, -3}},
       {0, 0},
       -12,
       14},
      {"there and back", {{2, 0}, {0, 0}, {0, 1}, {0, -1}, {-2, 0}}, {}, {0, 0}, 0, 0},
  };
  for (const Case& c : cases) {
    POLY_VECT outline;
    // The return value is the number of steps kept, which is 0 when everything cancels.
    EXPECT_EQ(outline.set_steps({0, 0}, c.given), static_cast<int>(c.kept.size())) << c.what;
    EXPECT_EQ(steps_of(outline), c.kept) << c.what;
    EXPECT_EQ(outline.start, c.start) << c.what;
    EXPECT_EQ(outline.area, c.area) << c.what;
    EXPECT_EQ(outline.test_flag(NodeFlag::hole), c.area < 0) << c.what;
    EXPECT_EQ(outline.perimeter(), c.perimeter) << c.what;
  }
}

TEST(VectorOutlineTest, BoxesAreRectanglesOfPositiveArea) {
  POLY_VECT outline;
  outline.set_box({10, 20, 30, 50});
  EXPECT_EQ(steps_of(outline), (Steps{{0, 30}, {20, 0}, {0, -30}, {-20, 0}}));
  EXPECT_EQ(outline.area, 600);
  EXPECT_EQ(outline.as_rectangle(), I2BOX(10, 20, 30, 50));
  // The rectangle is recognised from whichever corner it starts.
  EXPECT_EQ(TestPolygon({{30, 50}, {10, 50}, {10, 20}, {30, 20}}).as_rectangle(), I2BOX(10, 20, 30, 50));
  EXPECT_FALSE(TestPolygon({{0, 0}, {0, 5}, {5, 6}, {5, 0}}).as_rectangle());
}

// The point asked for first must not be kept when the steps are replaced: (10,10) lies in the bay
// of the new outline.
TEST(VectorOutlineTest, InteriorPointFollowsANewOutline) {
  POLY_VECT outline;
  outline.set_box({0, 0, 20, 20});
  EXPECT_EQ(outline.interior_point(), I2COORD(10, 10));
  outline.copy_steps(TestPolygon({{0, 0}, {0, 20}, {20, 20}, {20, 18}, {2, 18}, {2, 0}}));
  EXPECT_NE(outline.interior_point(), I2COORD(10, 10));
}

// Slanted and upright edges, a vertex that points up, one that points down, and a bay.
const TestPolygon& crooked() {
  static const TestPolygon outline{{2, 3}, {4, 12}, {9, 15}, {9, 9}, {12, 9}, {14, 15}, {20, 15}, {20, 1}, {11, 6}};
  return outline;
}

TEST(VectorTestsTest, TellsPointsOutsideInsideAndOnTheOutline) {
  struct {
    I2COORD point;
    int side;  // 0 outside, 1 inside, 2 on the outline
  } cases[] = {{{2, 3}, 2},  {{9, 15}, 2},  {{10, 9}, 2}, {{13, 12}, 2}, {{20, 7}, 2},
               {{5, 10}, 1}, {{11, 13}, 0}, {{11, 7}, 1}, {{12, 3}, 0},  {{0, 9}, 0}};
  for (auto [point, side] : cases) {
    // An inside answer may be any value other than 0 and kOnOutline, so it is mapped to 1 before
    // comparing.
    int answer = crooked().contains_point(point);
    EXPECT_EQ(answer == 0 ? 0 : answer == kOnOutline ? 2 : 1, side) << point.x << ',' << point.y;
  }
}

TEST(VectorTestsTest, ManyPointsAtOnceGetTheSameAnswers) {
  std::vector<ENCLOSURE_PROBE> probes;
  // Columns run backwards, so the probes do not arrive in ascending order. The grid reaches past
  // the outline on all sides.
  for (int x = 22; x >= 0; --x) {
    for (int y = 0; y <= 17; ++y) probes.push_back({.point = {x, y}});
  }
  PROBE_ROWS rows;
  crooked().classify_probes(probes, rows);
  for (const ENCLOSURE_PROBE& probe : probes) {
    int alone = crooked().contains_point(probe.point);
    // Only the kind of answer has to match, not the number that stands for inside.
    EXPECT_EQ(probe.result == kOnOutline, alone == kOnOutline) << probe.point.x << ',' << probe.point.y;
    EXPECT_EQ(probe.result == 0, alone == 0) << probe.point.x << ',' << probe.point.y;
  }
}

TEST(VectorTestsTest, LiesInsideOnlyWithAllItsEdges) {
  TestPolygon u{{0, 0}, {0, 20}, {30, 20}, {30, 0}, {20, 0}, {20, 10}, {10, 10}, {10, 0}};
  // Touching is allowed: the left edge is shared and the tip meets the corner of the bay.
  EXPECT_TRUE(TestPolygon({{0, 0}, {0, 20}, {10, 10}}).inside(u));
  EXPECT_FALSE(TestPolygon({{5, 5}, {5, 15}, {25, 15}, {25, 5}}).inside(u));  // its top crosses the bay
  EXPECT_FALSE(TestPolygon({{12, 2}, {12, 8}, {18, 8}}).inside(u));
  EXPECT_TRUE(u.segment_crosses({5, 5}, {15, 5}));
  EXPECT_FALSE(u.segment_crosses({5, 5}, {5, 15}));
  // A segment without length crosses nothing.
  EXPECT_FALSE(u.segment_crosses({5, 5}, {5, 5}));
}

TEST(VectorTestsTest, MeasuresWhatOutlinesShare) {
  TestPolygon triangle{{0, 0}, {0, 10}, {10, 10}};
  TestPolygon mirrored{{10, 0}, {0, 10}, {10, 10}};
  // The shared part is a triangle with its tip at (5,5) and a base of 10, so 10 * 5 / 2 = 25. If
  // one of the two runs the other way, the sign changes.
  EXPECT_EQ(triangle.overlaps(mirrored), 25);
  EXPECT_EQ(triangle.overlaps(TestPolygon({{10, 0}, {10, 10}, {0, 10}})), -25);
  EXPECT_EQ(triangle.overlaps(triangle), 50);
  EXPECT_EQ(triangle.box_overlap_area({0, 0, 5, 10}), 38);  // 37.5
  EXPECT_EQ(triangle.box_overlap_area({6, 0, 10, 4}), 0);
  EXPECT_EQ(triangle.box_overlap_area({10, 0, 20, 10}), 0);

  TestPolygon u{{0, 0}, {0, 20}, {30, 20}, {30, 0}, {20, 0}, {20, 10}, {10, 10}, {10, 0}};
  // The box has 20 * 10 = 200 pixels, of which the bay takes 10 * 5 = 50.
  EXPECT_EQ(u.box_overlap_area({5, 5, 25, 15}), 150);
  EXPECT_TRUE(u.contains_box({0, 10, 30, 20}));
  // One row higher than before, the box reaches into the bay.
  EXPECT_FALSE(u.contains_box({0, 9, 30, 20}));

  EXPECT_TRUE(TestPolygon({{0, 0}, {0, 8}, {8, 8}, {8, 0}}).contains_box({0, 0, 8, 8}));
  EXPECT_FALSE(TestPolygon({{0, 0}, {8, 0}, {8, 8}, {0, 8}}).contains_box({0, 0, 8, 8}));  // a hole
}

// The expected corners are turned one by one and compared in their old order, so turning must keep
// both the start and the direction. The child has to turn along with its parent.
TEST(VectorOutlineTest, TurnsWithThePage) {
  const I2COORD page(40, 30);
  for (Turn turn : {Turn::Right, Turn::Left}) {
    POLY_VECT outline;
    outline.copy(crooked());
    POLY_VECT* child = new POLY_VECT;
    child->set_box({15, 8, 17, 9});
    outline.add_child(child);
    outline.rotate(turn, page, true);
    auto turned = [&](I2COORD p) { return turn == Turn::Right ? p.rotate_right(page) : p.rotate_left(page); };
    std::vector<I2COORD> corners = corners_of(crooked());
    for (I2COORD& corner : corners) corner = turned(corner);
    EXPECT_EQ(corners_of(outline), corners);
    EXPECT_TRUE(child->inside(outline));
    EXPECT_EQ(child->as_rectangle(), I2BOX(turned({15, 8}), turned({17, 9})));
  }
}

TEST(RegionPolygonTest, FollowsAChain) {
  auto chain = make_chain({5, 7}, "SSEEENWNWW");
  POLY_VECT outline;
  // Ten unit steps become six, since equal neighbours are joined. Lengths and the start are
  // multiplied by 3, and the area by 9.
  EXPECT_EQ(outline_to_region_polygon(outline, *chain, 3), 6);
  EXPECT_EQ(outline.start, I2COORD(15, 21));
  EXPECT_EQ(outline.area, 9 * chain->area);
  EXPECT_EQ(steps_of(outline), (Steps{{0, 6}, {9, 0}, {0, -3}, {-3, 0}, {0, -3}, {-6, 0}}));
}

// A bay 30 wide is accepted in a frame 200 wide, even when it is half as deep as the frame is
// high; one of 100 is not.
TEST(VectorTestsTest, FramesMayHaveSmallBays) {
  const auto with_bay = [](int width, int depth) {
    return TestPolygon{{0, 0},      {0, 100}, {200, 100}, {200, 0}, {20 + width, 0}, {20 + width, depth},
                       {20, depth}, {20, 0}};
  };
  EXPECT_TRUE(TestPolygon({{0, 0}, {0, 100}, {200, 100}, {200, 0}}).is_box_frame({5, 5}));
  EXPECT_TRUE(with_bay(30, 50).is_box_frame({5, 5}));
  EXPECT_FALSE(with_bay(100, 50).is_box_frame({5, 5}));
  EXPECT_FALSE(TestPolygon({{0, 0}, {0, 100}, {200, 100}}).is_box_frame({5, 5}));
}

TEST(OutlineInkTest, FillsPolygons) {
  CImage image(12, 6, 1);
  // Only the edges are marked here, moved so that the corner at (10,10) lands on (3,1). The
  // interior appears when the next call fills each row from edge to edge, so the order matters.
  xor_outline_into_bits(TestPolygon{{10, 10}, {10, 14}, {18, 14}, {18, 12}, {14, 12}, {14, 10}}, {3, 1}, image);
  fill_between_edges(image);
  EXPECT_EQ(drawing_of(image), (std::vector<std::string>{"............", "...####.....", "...####.....", "...########.",
                                                         "...########.", "............"}));
}

}  // namespace
}  // namespace tevk
