/*
 * Draws a small foreground layer from a page with two marked objects and checks that a cell takes
 * either the object's own colour or that of the image beneath.
 */
#include "engine/colour/layers/create_layer.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tevk {
namespace {

TEST(CreateForeground, ShowsObjectsInTheirOwnColourWhereTheyHaveOne) {
  CImage colours(80, 40, 24), selector(80, 40, 1), paper(8, 4, 24);
  std::ranges::fill(colours.data(), 60);
  std::ranges::fill(paper.data(), 255);
  selector.SetRect(tagRECT{10, 10, 30, 20});
  // A cell stands for 10 by 10 pixels, so this object fills cells 5 and 6 of row 1.
  selector.SetRect(tagRECT{50, 10, 70, 20});
  POLY_STEP left, right;
  left.box = {10, 10, 30, 20};
  right.box = {50, 10, 70, 20};
  const Colour blue = make_colour(0, 0, 200), grey = make_colour(60, 60, 60);
  const ColourObject objects[] = {{.outline = &left, .has_colour = true, .colour = rgb_of(blue)},
                                  {.outline = &right, .has_colour = false, .colour = rgb_of(blue)}};
  const CImage layer = create_foreground(colours, selector, paper, {8, 4}, objects);
  EXPECT_EQ(layer.GetPixel(0, 0), blue) << "a cell around the object, too";
  EXPECT_EQ(layer.GetPixel(2, 1), blue);
  EXPECT_EQ(layer.GetPixel(5, 1), grey);
}

}  // namespace
}  // namespace tevk
