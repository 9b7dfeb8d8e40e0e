/*
 * Checks that clipping pulls the regions of a tree back to the page, whatever their shape or
 * depth, and leaves plain outlines alone.
 */
#include "engine/decomp/region_clip.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/region_trees.h"
#include "tests/engine/model/outlines/polygons.h"

namespace tevk {
namespace {

TEST(RegionClipTest, PullsInWhatReachesBeyondThePage) {
  DLIST<POLY_BASE> tree;
  POLY_REGN* page = new POLY_REGN;
  page->set_box({0, 0, 200, 100});
  tree.append_at_end(page);
  POLY_REGN& inside = add_region(*page, TEXT_REGN, {10, 10, 50, 50});
  POLY_REGN& reaching = add_region(*page, TEXT_REGN, {0, 0, 1, 1});
  // Runs from (150, 20) down to y = 80, right to x = 210, then back in two stairs. Clipping moves
  // just the corners at 210 to 200, so six corners remain.
  reaching.set_steps({150, 20}, std::vector<I2COORD>{{0, 60}, {60, 0}, {0, -30}, {-30, 0}, {0, -30}, {-30, 0}});
  POLY_REGN& nested = add_region(reaching, PICTURE_REGN, {190, 60, 210, 80});
  // Lies wholly to the right of the page, yet must keep a box that isn't empty and ends at 200.
  POLY_REGN& beyond = add_region(*page, TEXT_REGN, {220, 20, 240, 40});
  // A copy of the box, to compare with after the clipping.
  const I2BOX outline_box = add_outline(*page, {190, 0, 210, 10}).box;

  clip_outline_tree(tree, {0, 0, 200, 100});
  EXPECT_EQ(inside.box, I2BOX(10, 10, 50, 50));
  EXPECT_EQ(corners_of(reaching),
            (std::vector<I2COORD>{{150, 20}, {150, 80}, {200, 80}, {200, 50}, {180, 50}, {180, 20}}));
  EXPECT_EQ(reaching.box, I2BOX(150, 20, 200, 80));
  EXPECT_EQ(reaching.depth, 1);
  EXPECT_EQ(nested.box, I2BOX(190, 60, 200, 80));
  EXPECT_FALSE(beyond.box.is_empty());
  EXPECT_EQ(beyond.box.right, 200);
  EXPECT_EQ(page->children.back()->box, outline_box);
  delete_poly_list(tree);
}

}  // namespace
}  // namespace tevk
