/*
 * Measures traced outlines: nesting depth, compactness, stroke width, and how the border runs.
 * Simple figures of known size are drawn, so the expected numbers can be worked out from area and
 * perimeter. A page has to be traced before its outlines can be looked up by their upper left
 * corner. The last test removes outlines that are too short.
 */
#include "engine/decomp/outlines/outline_measures.h"

#include <gtest/gtest.h>

#include <limits>

#include "tests/engine/decomp/region_trees.h"
#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

TEST(OutlineTreeDepthTest, CountsLevelsAndStoresWhatFits) {
  DLIST<POLY_BASE> tree;
  POLY_BASE* innermost = nullptr;
  for (int i = 0; i < 300; ++i) {
    POLY_BASE* node = new POLY_STEP;
    (innermost ? innermost->children : tree).append_at_end(node);
    innermost = node;
  }
  POLY_BASE& root = *tree.front();
  root.children.append_at_end(new POLY_STEP);
  EXPECT_EQ(outline_tree_depth(root), 299);
  // The returned depth is exact, but the stored one stops at its maximum.
  EXPECT_EQ(root.depth, POLY_BASE::kMaxDepth);
  EXPECT_EQ(root.children.back()->depth, 0);
  EXPECT_EQ(innermost->depth, 0);
  delete_poly_list(tree);
}

TEST(OutlineShapeTest, TellsSolidFromThinInk) {
  TracedPage page(300, 200);
  page.ink(10, 10, 20, 20);
  page.ink(50, 10, 200, 2);
  page.frame(10, 50, 100, 100, 4);
  page.ink(150, 50, 40, 40);
  page.paper(160, 60, 5, 5);
  page.trace();

  const POLY_STEP& square = page.at(10, 10);
  // Perimeter squared over 16 times the area, less 17. The square has 80 * 80 / (16 * 400) = 1,
  // and any other rectangle more.
  EXPECT_DOUBLE_EQ(InkShape(square).compactness(), 1 - 17);
  // Twice the area over the perimeter: 800 / 80.
  EXPECT_DOUBLE_EQ(InkShape(square).stroke_width(), 10);

  const POLY_STEP& bar = page.at(50, 10);
  EXPECT_DOUBLE_EQ(InkShape(bar).compactness(), 404.0 * 404 / (16 * 400) - 17);

  // A closed stroke is as wide as it is drawn.
  const POLY_STEP& frame = page.at(10, 50);
  // Ink of 10000 - 8464 = 1536 and both borders, 400 + 368 = 768, give 2 * 1536 / 768 = 4. The
  // hole by itself is measured like a solid square of 92.
  EXPECT_DOUBLE_EQ(InkShape(frame).stroke_width(), 4);
  EXPECT_DOUBLE_EQ(InkShape(*frame.children.front()).stroke_width(), 2 * 92 / 4.0);

  const POLY_STEP& pierced = page.at(150, 50);
  EXPECT_GT(InkShape(pierced).compactness(), -16);
  // The hole has an area of 25. With this limit it no longer counts, and the value is that of a
  // full square.
  EXPECT_DOUBLE_EQ(outline_node_compactness_at(pierced, 25), -16);
}

TEST(OutlineShapeTest, MeasuresStrokesInsideABox) {
  TracedPage page(200, 200);
  page.frame(10, 10, 100, 100, 4);
  page.trace();
  const POLY_STEP& frame = page.at(10, 10);
  // The first box cuts the left stroke, the second lies outside the frame. The third is in the
  // hollow and meets no border, which gives the largest number instead of zero.
  EXPECT_DOUBLE_EQ(stroke_width_in_box(frame, {0, 40, 50, 80}), 4);
  EXPECT_DOUBLE_EQ(stroke_width_in_box(frame, {120, 120, 150, 150}), 0);
  EXPECT_DOUBLE_EQ(stroke_width_in_box(frame, {40, 40, 50, 50}), std::numeric_limits<double>::max());
}

TEST(OutlineShapeTest, FollowsStretchesOfAnOutline) {
  TracedPage page(200, 200);
  page.ink(10, 10, 40, 20);
  page.ink(100, 10, 40, 20);
  page.paper(110, 10, 10, 10);  // a notch as deep as half the height
  page.trace();
  EXPECT_DOUBLE_EQ(step_run_length_ratio(page.at(10, 10)), 1);
  // The notch adds its two sides of ten to the perimeter of 120, which is also that of the box.
  EXPECT_DOUBLE_EQ(step_run_length_ratio(page.at(100, 10)), 140.0 / 120);

  const std::vector<OutlineRun> sides = fit_outline_runs(page.at(10, 10));
  ASSERT_EQ(sides.size(), 4u);
  for (std::size_t i = 0; i < sides.size(); ++i) {
    EXPECT_NE(sides[i].axis, sides[(i + 1) % 4].axis);
    // Slopes are taken along each side's own axis, so upright sides have a slope near zero as
    // well.
    EXPECT_NEAR(sides[i].line.m(), 0, 0.1);
  }
}

TEST(OutlineTreeDepthTest, ShortOutlinesGo) {
  TracedPage page(200, 100);
  page.ink(10, 10, 1, 1);
  page.ink(20, 10, 2, 2);
  page.ink(40, 10, 30, 30);
  DLIST<POLY_BASE>& outlines = page.trace().children;
  // The single pixel goes, the outline of two by two stays. The result is true here, but false
  // once an outline lies inside another, and false for a page with nothing but a single pixel.
  EXPECT_TRUE(prune_short_outlines(outlines));
  EXPECT_EQ(outlines.size(), 2u);
  add_outline(*outlines.back(), {45, 15, 50, 20});
  EXPECT_FALSE(prune_short_outlines(outlines));

  TracedPage specks(200, 100);
  specks.ink(10, 10, 1, 1);
  EXPECT_FALSE(prune_short_outlines(specks.trace().children));
}

}  // namespace
}  // namespace tevk
