/*
 * Checks how the colour of the paper is found and taken out of the outlines, and when rows of bars
 * count as a pattern. Images are painted by hand and go to find_border_colour, or are traced into
 * a tree on which apply_page_colour then works. That last step also reaches the page, through the
 * image's parent.
 */
#include "engine/pdf/parse/page_colour.h"

#include <gtest/gtest.h>

#include "engine/pdf/parse/regular_patterns.h"
#include "host/page/page.h"
#include "tests/engine/decomp/region_trees.h"
#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

// Right and bottom edges are exclusive, and later areas cover earlier ones; the ring further down
// is made by painting paper over the middle of a square.
CImage painted(int width, int height, uint8_t paper, const std::vector<std::pair<tagRECT, uint8_t>>& areas) {
  CImage image(width, height, 8);
  std::ranges::fill(image.data(), paper);
  for (const auto& [area, value] : areas) {
    for (int y = area.top; y < area.bottom; ++y) std::fill(image.row(y) + area.left, image.row(y) + area.right, value);
  }
  return image;
}

TEST(PageColour, IsThatOfMostOfTheBorder) {
  // Of the 356 pixels along the edge 138 have the value 7 and 218 have 254, so 254 wins until the
  // palette rules it out.
  CImage grey = painted(100, 80, 254, {{{0, 0, 30, 80}, 7}});
  EXPECT_EQ(find_border_colour(PIXELS(&grey)), 254);
  grey.SetPalette({});
  EXPECT_EQ(find_border_colour(PIXELS(&grey)), 7) << "the last entries of a palette stand for no colour";
  CImage mixed = painted(100, 80, 254, {{{10, 10, 90, 70}, 7}});
  mixed.SetPalette({});
  EXPECT_EQ(find_border_colour(PIXELS(&mixed)), kNoPageColour) << "nothing else along the border";
  CImage ink(100, 80, 1);
  EXPECT_EQ(find_border_colour(PIXELS(&ink)), kNoPageColour);
  ink.SetRect();
  EXPECT_EQ(find_border_colour(PIXELS(&ink)), 0);
}

TEST(PageColour, IsNoAreaButWhatLiesOnIt) {
  // A spot, and a ring with paper in it.
  CImage image = painted(400, 300, 9, {{{20, 20, 60, 60}, 1}, {{100, 100, 200, 200}, 2}, {{120, 120, 180, 180}, 9}});
  CPage page;
  // Has to come before apply_page_colour, which gets no page as an argument but sets the page's
  // colour.
  image.SetParentPage(&page);
  OwnedNodes tree;
  POLY_REGN& root = make_page_outline(400, 300, tree);
  trace_block_contours(PIXELS(&image), tree, false);
  ASSERT_EQ(root.children.size(), 1u) << "the paper";
  apply_page_colour(tree, PIXELS(&image), 9);
  EXPECT_EQ(page.GetPageColor(), make_colour(9, 9, 9));
  EXPECT_EQ(root.get_color(), 9);
  // The outline of the paper is gone, and the spot and the ring inside it have moved up to the
  // root. The paper within the ring is no child of the root.
  ASSERT_EQ(root.children.size(), 2u);
  EXPECT_EQ(root.children.front()->box, I2BOX(20, 20, 60, 60));
  EXPECT_EQ(root.children.back()->box, I2BOX(100, 100, 200, 200));
  EXPECT_EQ(root.children.back()->parent, &root);
}

TEST(RegularPatterns, AreRowsOfBars) {
  // Bars are 4 high, and apart is the step from one top to the next: 8 leaves gaps of 4, and 20
  // leaves gaps of 16. Nine bars are too few, and a step of 20 is too wide.
  const struct {
    int bars, apart;
    bool is_pattern;
  } cases[] = {{12, 8, true}, {9, 8, false}, {12, 20, false}};
  for (const auto& c : cases) {
    OwnedNodes tree;
    POLY_REGN& root = make_page_outline(600, 600, tree);
    for (int i = 0; i < c.bars; ++i) add_outline(root, {100, 50 + c.apart * i, 400, 54 + c.apart * i});
    group_aligned_children(tree);
    EXPECT_EQ(root.children.front()->test_flag(NodeFlag::pattern), c.is_pattern) << c.bars << " bars " << c.apart;
  }
}

}  // namespace
}  // namespace tevk
