/*
 * Checks which outlines in the tree of a page find_box_regions turns into box regions. The fixture
 * ties an image of 1000 by 800 pixels to a page and makes a content region the root of the tree. A
 * test hangs coloured outlines below that root, calls find() once and then looks at the root's
 * children, which may have been replaced or moved up by then.
 */
#include "engine/pdf/parse/box_regions.h"

#include <gtest/gtest.h>

#include "host/page/page.h"
#include "tests/engine/decomp/region_trees.h"
#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

class BoxRegions : public testing::Test {
 protected:
  BoxRegions() : image(1000, 800, 8) {
    image.SetParentPage(&page);
    image.SetPalette({});
    root = &make_page_outline(1000, 800, tree);
    root->region_type = CONT_REGN;
  }
  POLY_STEP& add_coloured(POLY_BASE& parent, const I2BOX& box, int colour) {
    POLY_STEP& outline = add_outline(parent, box);
    outline.set_color(colour);
    return outline;
  }
  void find() { find_box_regions(tree, PIXELS(&image)); }

  CPage page;
  CImage image;
  OwnedNodes tree;
  // Points to a node of tree, so it must not be used once tree is gone.
  POLY_REGN* root = nullptr;
};

TEST_F(BoxRegions, AreLargeRectanglesOfOneColour) {
  CZone zone;
  // The zone has the very rectangle of the second outline, which therefore becomes a content
  // region and not a box.
  zone.SetRect({600, 100, 900, 300});
  page.InsertUserZone(0, zone);
  add_coloured(*root, {100, 100, 400, 300}, 3);
  add_coloured(*root, {600, 100, 900, 300}, 3);
  add_coloured(*root, {100, 500, 400, 700}, kMixedColour);
  add_coloured(*root, {600, 500, 620, 700}, 3);
  find();
  std::vector<int> types;
  // Children that stayed outlines are no regions and stand as -1. The list follows the order in
  // which the outlines were added.
  for (const POLY_BASE* node : root->children) types.push_back(as_region(node) ? as_region(node)->region_type : -1);
  EXPECT_EQ(types, (std::vector<int>{BOX_REGN, CONT_REGN, -1, -1})) << "a box, a user's zone, mixed colours, a bar";
  EXPECT_EQ(root->children.front()->get_color(), 3);
}

TEST_F(BoxRegions, HaveTheFramesThatAreDrawnInThem) {
  POLY_STEP& edge = add_coloured(*root, {100, 100, 500, 400}, 3);
  // Lies 3 pixels inside the edge on every side, which gives the frame its width of 3. The box
  // takes the inner colour 4, and the outer colour 3 goes to the frame.
  POLY_STEP& inside = add_coloured(edge, {103, 103, 497, 397}, 4);
  add_coloured(inside, {200, 200, 210, 210}, 5);
  find();
  ASSERT_EQ(root->children.size(), 1u);
  const POLY_REGN* box = as_region(root->children.front());
  ASSERT_TRUE(box);
  EXPECT_EQ(box->frame_width, 3u);
  EXPECT_EQ(box->frame_colour, 3);
  EXPECT_EQ(box->get_color(), 4);
  ASSERT_EQ(box->children.size(), 1u) << "the spot moved up";
  EXPECT_EQ(box->children.front()->get_color(), 5);
}

TEST_F(BoxRegions, StayOutlinesWhereTheirColourChangesFromRowToRow) {
  page.load(CImage(1000, 800, 24));
  auto shaded = std::make_unique<CImage>(1000, 800, 24);
  // A row has 3000 bytes, three for each of 1000 pixels. The grey rises by one every four rows, so
  // the outline from row 100 to 300 runs from 25 to 74.
  for (int y = 0; y < 800; ++y) std::fill_n(shaded->row(y), 3000, static_cast<uint8_t>(y / 4));
  // The copy has to be made before the next line moves the picture away.
  page.Attach(kColourImage, std::make_unique<CImage>(*shaded));
  page.Attach(kOriginalImage, std::move(shaded));
  // The 8-bit image is even, so only the pictures attached to the page tell of the shading.
  std::ranges::fill(image.data(), uint8_t{3});
  add_coloured(*root, {100, 100, 400, 300}, 3);
  find();
  EXPECT_FALSE(as_region(root->children.front()));
}

}  // namespace
}  // namespace tevk
