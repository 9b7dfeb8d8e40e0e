/*
 * Checks the outlines built from a region's text lines: the sides follow the lines where these
 * can't be aligned, pass over steps that are too low, and split the region where one outline can't
 * hold it. A line's box gives its present edges and its outer limits say how far it may be
 * widened, so the helper sets both alike to force steps.
 */
#include "engine/regions/outlines/text_polygon.h"

#include <gtest/gtest.h>

#include "tests/engine/model/outlines/polygons.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

using Points = std::vector<I2COORD>;

/// Lines that can't be widened.
POLY_REGN& add_fixed_lines(TextPage& text, const std::vector<I2BOX>& lines) {
  POLY_REGN& region = text.add_text(lines);
  for (TEXT_LINE* line : region.text_lines) {
    line->outer_left = line->box.left;
    line->outer_right = line->box.right;
  }
  return region;
}

TEST(TextPolygonTest, FollowsTheLinesAsFarAsTheyCantBeAligned) {
  // The space between lines goes to the narrower one: the indent reaches from 20, the bottom of
  // the line above, to 60, the top of the line below. An indented line just 6 high makes no step.
  const struct {
    const char* what;
    std::vector<I2BOX> lines;
    Points corners;
  } cases[] = {
      {"one line", {{0, 0, 100, 20}}, {{0, 0}, {0, 20}, {100, 20}, {100, 0}}},
      {"an indent",
       {{0, 0, 100, 20}, {30, 30, 100, 50}, {0, 60, 100, 80}},
       {{0, 0}, {0, 20}, {30, 20}, {30, 60}, {0, 60}, {0, 80}, {100, 80}, {100, 0}}},
      {"a low indent", {{0, 0, 100, 20}, {30, 22, 100, 28}, {0, 29, 100, 49}}, {{0, 0}, {0, 49}, {100, 49}, {100, 0}}},
      {"a short last line",
       {{0, 0, 100, 20}, {0, 30, 60, 50}},
       {{0, 0}, {0, 50}, {60, 50}, {60, 20}, {100, 20}, {100, 0}}},
  };
  for (const auto& [what, lines, corners] : cases) {
    TextPage text;
    POLY_REGN& region = add_fixed_lines(text, lines);
    EXPECT_TRUE(polygon_from_lines(region, 0).empty()) << what;
    EXPECT_EQ(corners_of(region), corners) << what;

    TEXT_LINE* second = region.text_lines.next_of(region.text_lines.front());
    if (!second) continue;
    // Once the second line may reach from 0 to 100, both sides can be straight and a rectangle is
    // left.
    second->outer_left = 0;
    second->outer_right = 100;
    polygon_from_lines(region, 0);
    EXPECT_EQ(region.step_count, 4) << what << ", free to be aligned";
  }
}

TEST(TextPolygonTest, CutsRegionsWhoseSidesWouldCross) {
  TextPage text;
  // The last line starts at 200, right of where the others end at 100, so the left side would
  // cross the right one. The upper lines go to a new region, placed before the old one in the
  // tree.
  POLY_REGN& lower = add_fixed_lines(text, {{0, 0, 100, 30}, {0, 40, 100, 70}, {200, 90, 300, 120}});
  const std::vector<POLY_REGN*> split_off = polygon_from_lines(lower, 0);
  ASSERT_EQ(split_off.size(), 1u);
  EXPECT_EQ(split_off[0]->as_rectangle(), I2BOX(0, 0, 100, 70));
  EXPECT_EQ(lower.as_rectangle(), I2BOX(200, 90, 300, 120));
  EXPECT_EQ(text.root.children.next_of(split_off[0]), &lower);
}

TEST(TextPolygonTest, StairsLeaveLowStepsOut) {
  TextPage text;
  // The second line is 6 high, so its indent at 30 is passed over and the left side goes straight
  // from 0 to 60 at y 30.
  POLY_REGN& region = add_fixed_lines(text, {{0, 0, 300, 20}, {30, 20, 300, 26}, {60, 30, 280, 50}});
  staircase_from_lines(region);
  EXPECT_EQ(corners_of(region),
            (Points{{0, 0}, {0, 30}, {60, 30}, {60, 50}, {280, 50}, {280, 26}, {300, 26}, {300, 0}}));
}

TEST(TextPolygonTest, PiecesOfTurnedTextAreRectangles) {
  TextPage text;
  // The first two lines are equally wide and share a piece; each change of width after them starts
  // another.
  POLY_REGN& region = add_fixed_lines(text, {{0, 0, 300, 30}, {0, 40, 300, 70}, {0, 80, 100, 110}, {0, 120, 200, 150}});
  polygon_from_lines(region, 0);
  std::vector<I2BOX> boxes;
  for (const POLY_REGN* piece : split_at_inner_edges(region, 0)) {
    EXPECT_EQ(piece->step_count, 4);
    boxes.push_back(piece->box);
  }
  EXPECT_EQ(boxes, (std::vector<I2BOX>{{0, 0, 300, 70}, {0, 80, 100, 110}, {0, 120, 200, 150}}));
}

}  // namespace
}  // namespace tevk
