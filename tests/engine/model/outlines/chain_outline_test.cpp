/*
 * Checks the chain outline itself: how it is built from steps or traced contours, turned,
 * smoothed, and compared with points, boxes, regions and other outlines. A chain that runs down,
 * right, up and left is an outer border with positive area, and one that runs the other way is a
 * hole with negative area. Random tangles stand beside the hand-made shapes, and their windings
 * are checked against a plain count of crossings.
 */
#include "engine/model/outlines/chain_outline.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/model/outlines/scan_tables.h"
#include "engine/model/outlines/vector_outline.h"
#include "host/image/image.h"
#include "host/image/shapes/contour.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

TEST(ChainOutlineTest, MeasuresAClosedChain) {
  auto square = make_chain({0, 0}, "ENWS");
  EXPECT_EQ(square->step_count, 4);
  EXPECT_EQ(square->box, I2BOX(0, -1, 1, 0));
  EXPECT_EQ(square->area, 1);
  EXPECT_FALSE(square->test_flag(Flags(NodeFlag::hole) | NodeFlag::odd_turning));
  EXPECT_EQ(square->corner_count(), 0);
  EXPECT_EQ(square->get_tag(), kUnevenEdges);
  EXPECT_EQ(make_rectangle({10, 20, 110, 22})->get_tag(), kStraightEdges);
  EXPECT_EQ(make_rectangle({0, 0, 10, 10})->corner_count(), 4 * 8);

  // Up, right, down, left goes round the same kind of pixel the other way, which turns the area's
  // sign and sets the hole flag.
  auto hole = make_chain({0, 0}, "NESW");
  EXPECT_EQ(hole->area, -1);
  EXPECT_TRUE(hole->test_flag(NodeFlag::hole));
}

TEST(ChainOutlineTest, CancelsStepsThatUndoEachOther) {
  struct Case {
    const char* path;
    const char* kept;
    I2COORD start;
  };
  // The third path cancels across its ends: the last two S undo the first two N, so the start
  // moves to (0, -2), where the remaining ENWS begins. The fourth path cancels to nothing, and its
  // box must still contain the start.
  for (const Case& c : {Case{"EEWNWS", "ENWS", {0, 0}}, Case{"ENNSWS", "ENWS", {0, 0}},
                        Case{"NNENWSSS", "ENWS", {0, -2}}, Case{"EWEW", "", {0, 0}}}) {
    auto outline = make_chain({0, 0}, c.path);
    EXPECT_EQ(path_of(*outline), c.kept) << c.path;
    EXPECT_EQ(outline->start, c.start) << c.path;
    EXPECT_TRUE(outline->box.contains(outline->start)) << c.path;
  }
}

TEST(ChainOutlineTest, TakesOverTracedContours) {
  CImage image(60, 60, 1);
  image.SetRect(tagRECT{10, 10, 50, 50});
  image.ClearRect(tagRECT{20, 20, 40, 40});
  image.SetRect(tagRECT{0, 55, 1, 56});
  // Three contours are expected: the border of the 40 by 40 square, the border of the 20 by 20
  // hole in it, and the single pixel at the image's left edge.
  CONTOUR_TREE tree = trace_contours(PIXELS(&image), {0, 0, 60, 60});
  ASSERT_EQ(tree.contours.size(), 3u);
  for (const CONTOUR& contour : tree.contours) {
    POLY_STEP traced;
    traced.set_from_contour(contour, tree.steps_of(contour));
    // Feeding the traced steps back through the other way of building must give the same path,
    // measures, flags and tag, so neither way may leave a derived value out.
    auto built = make_chain(contour.start, path_of(traced));
    EXPECT_EQ(path_of(*built), path_of(traced));
    EXPECT_EQ(traced.area, contour.is_hole ? -400 : contour.area);
    EXPECT_EQ(traced.area, built->area);
    EXPECT_EQ(traced.box, built->box);
    EXPECT_EQ(traced.flags(), built->flags());
    EXPECT_EQ(traced.get_tag(), built->get_tag());
    EXPECT_EQ(traced.corner_count(), built->corner_count());
  }
}

TEST(ChainOutlineTest, TurnsWithThePage) {
  const I2COORD page(40, 30);
  for (const Turn turn : {Turn::Right, Turn::Left}) {
    auto outline = make_chain({5, 7}, "SSEEENWNWW");  // two codes of its last byte are unused
    outline->rotate(turn, page, false);
    EXPECT_EQ(path_of(*outline), turn == Turn::Right ? "WWSSSENENN" : "EENNNWSWSS");
    // Ten steps at four codes a byte leave the upper half of the third byte unused. A turn changes
    // whole codes, so these bits must come out as zero again.
    EXPECT_EQ(outline->packed_codes().back() >> 4, 0);
  }
}

/// A closed chain that crosses and touches itself, longer than a node holds within itself.
std::unique_ptr<POLY_STEP> make_tangle(unsigned seed) {
  // The seed fixes the sequence of the generator, so a failing tangle can be built again from the
  // seed in the message.
  std::mt19937 random(seed);
  std::string path;
  int x = 0, y = 0;
  for (int i = 0; i < 150; ++i) {
    int code = static_cast<int>(random() % 4);
    path += "ENWS"[code];
    x += kStepX[code];
    y += kStepY[code];
  }
  // Leads the walk back to its origin, as the chain must be closed. With x = 3 and y = -2, for
  // instance, it adds WWW and SS.
  path += std::string(std::abs(x), x > 0 ? 'W' : 'E') + std::string(std::abs(y), y > 0 ? 'N' : 'S');
  return make_chain({100, 100}, path);
}

/// How often a chain winds round a point, told by its crossings to the right of the point.
int winding_of(const POLY_STEP& outline, I2COORD point) {
  int sum = 0;
  for (ChainStep step : outline.steps()) {
    // A point on a vertex has no winding number, so the sum gathered so far is dropped.
    if (I2COORD(step.x, step.y) == point) return kOnOutline;
    // Counts vertical steps of the point's row to its right, each with its direction. For (2, 2)
    // in a 4 by 4 rectangle that is the right side alone, which runs up, while the left side is
    // skipped.
    if (step.is_vertical() && step.row() == point.y && step.x > point.x) sum += step.dy();
  }
  return sum;
}

TEST(ChainOutlineTest, ClassifiesPointsOneByOneAndTogether) {
  // Opposite directions must give opposite signs, which the comparison with the plain count below
  // could not show for simple shapes on its own.
  EXPECT_EQ(make_rectangle({0, 0, 4, 4})->point_winding({2, 2}),
            -make_chain({0, 0}, "EESSWWNN")->point_winding({1, 1}));
  for (unsigned seed = 1; seed <= 20; ++seed) {
    auto outline = make_tangle(seed);
    std::vector<ENCLOSURE_PROBE> probes;
    for (int y = outline->box.top - 2; y <= outline->box.bottom + 2; ++y) {
      // The grid reaches two pixels beyond the box, so that points outside, on the chain and in
      // its loops are covered.
      for (int x = outline->box.left - 2; x <= outline->box.right + 2; ++x) probes.push_back({nullptr, 0, {x, y}, 7});
    }
    // Shuffled, because the joint classification must not depend on probes arriving row by row. It
    // writes each result into its own probe.
    std::shuffle(probes.begin(), probes.end(), std::mt19937(seed));
    PROBE_ROWS rows;
    outline->classify_probes(probes, rows);
    for (const ENCLOSURE_PROBE& probe : probes) {
      ASSERT_EQ(probe.result, winding_of(*outline, probe.point)) << seed;
      ASSERT_EQ(outline->point_winding(probe.point), probe.result) << seed;
    }
  }
}

TEST(ChainOutlineTest, TellsWhetherOneChainLiesInAnother) {
  auto frame = make_rectangle({0, 0, 20, 20});
  auto l_shape = make_chain({0, 0}, std::string(20, 'S') + std::string(20, 'E') + std::string(5, 'N') +
                                        std::string(15, 'W') + std::string(15, 'N') + std::string(5, 'W'));
  EXPECT_TRUE(make_rectangle({5, 5, 8, 8})->is_inside(*frame));
  EXPECT_TRUE(make_rectangle({0, 0, 5, 5})->is_inside(*frame));
  EXPECT_TRUE(make_rectangle({1, 1, 4, 4})->is_inside(*l_shape));
  // An outline counts as inside itself, so shared edges do not count against it. The next case has
  // the same box as the L but covers its open corner.
  EXPECT_TRUE(frame->is_inside(*frame));
  EXPECT_FALSE(frame->is_inside(*l_shape));
  EXPECT_FALSE(make_rectangle({18, 18, 22, 22})->is_inside(*frame));
  EXPECT_FALSE(make_rectangle({3, 3, 8, 8})->is_inside(*l_shape));
}

TEST(ChainOutlineTest, TellsWhetherItLiesInARegion) {
  POLY_VECT region;
  region.set_box({0, 0, 20, 20});
  EXPECT_TRUE(make_rectangle({0, 0, 20, 20})->inside_region(region));
  EXPECT_FALSE(make_rectangle({5, 5, 21, 8})->inside_region(region));
  // A U open at the top: a bar across its arms has all its corners inside.
  region.set_steps({0, 0},
                   std::vector<I2COORD>{{0, 20}, {20, 0}, {0, -20}, {-5, 0}, {0, 10}, {-10, 0}, {0, -10}, {-5, 0}});
  EXPECT_TRUE(make_rectangle({1, 12, 19, 15})->inside_region(region));
  // The bar's ends stand in the two arms, but between x = 5 and 15 it crosses the gap, which is 10
  // deep.
  EXPECT_FALSE(make_rectangle({2, 2, 18, 6})->inside_region(region));
}

TEST(ChainOutlineTest, QuarterTurnsGoRoundAndBack) {
  auto outline = make_tangle(3);
  auto hole = make_rectangle({90, 95, 93, 99});
  // The parent owns the child from here on, hence the release.
  outline->add_child(hole.release());
  std::string path = path_of(*outline);
  I2BOX box = outline->box;
  outline->rotate_right({300, 200}, true);
  EXPECT_EQ(outline->children.front()->box, I2BOX(90, 95, 93, 99).rotate_right({300, 200}));
  EXPECT_EQ(winding_of(*outline, outline->start), kOnOutline);
  // The extent is that of the page before each turn, so width and height swap from turn to turn.
  // With the turn above these make four, which must restore both path and start.
  for (I2COORD extent : {I2COORD(200, 300), I2COORD(300, 200), I2COORD(200, 300)}) outline->rotate_right(extent, true);
  EXPECT_EQ(path_of(*outline), path);
  EXPECT_EQ(outline->start, I2COORD(100, 100));
  outline->rotate_right({300, 200}, true);
  // The way back starts from the turned page, so its extent is 200 by 300.
  outline->rotate_left({200, 300}, true);
  EXPECT_EQ(outline->box, box);
  EXPECT_EQ(path_of(*outline), path);
}

TEST(ChainOutlineTest, MeasuresAreasDistancesAndCrossings) {
  auto bar = make_rectangle({0, 0, 10, 4});
  // The common part runs from 5 to 10 and from 1 to 3, thus 5 * 2 = 10. The next box merely
  // touches the right side and shares no area.
  EXPECT_EQ(bar->box_overlap_area({5, 1, 30, 3}), 10);
  EXPECT_EQ(bar->box_overlap_area({10, 0, 20, 4}), 0);
  EXPECT_EQ(bar->intersects_box({0, 0, 3, 0}), 3);
  auto dot = make_rectangle({13, 8, 15, 10});
  I2COORD here, there;
  // The distance is squared: (10, 4) and (13, 8) are 3 and 4 apart, and 9 + 16 = 25.
  EXPECT_EQ(bar->nearest_vertices(*dot, &here, &there), 25);
  EXPECT_EQ(here, I2COORD(10, 4));
  EXPECT_EQ(there, I2COORD(13, 8));

  bar->add_child(make_chain({2, 1}, "EESSWWNN").release());
  SCANLINE_TABLE table(1, 3);
  bar->add_row_crossings(table);
  table.sort();
  // The bar crosses row 1 at 0 and 10, its child at 2 and 4. Row 3 lies in the bar too, but the
  // table ends before it.
  EXPECT_EQ(table.row(1).size(), 4u);
  EXPECT_TRUE(table.row(0).empty());
  EXPECT_TRUE(table.row(3).empty());
}

TEST(ChainOutlineTest, SmoothsNotchesOutOfSmallShapes) {
  auto ragged = make_chain({0, 0}, "SSSSESEENEESENENNNWNWSWNWWSWNW");
  // Read before smoothing, which changes the outline in place.
  int steps = ragged->step_count;
  ragged->add_child(make_chain({2, 2}, "ESWN").release());
  ragged->smooth_notches();
  EXPECT_LT(ragged->step_count, steps);
  EXPECT_TRUE(ragged->children.empty());
  auto smooth = make_rectangle({0, 0, 40, 40});
  smooth->add_child(make_rectangle({5, 5, 15, 15}).release());
  smooth->smooth_notches();
  // The larger square keeps its 4 * 40 steps and its child, whereas the ragged shape above loses
  // steps and its one-pixel child.
  EXPECT_EQ(smooth->step_count, 160);
  EXPECT_EQ(smooth->children.size(), 1u);
}

}  // namespace
}  // namespace tevk
