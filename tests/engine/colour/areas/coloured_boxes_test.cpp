/*
 * Turns coloured areas of a drawn page into regions that hold the text lying in them. The page
 * supplies its letters as PDF data and the areas come as a tree of their own; one text region then
 * has to move from the root into a region made for the blue box.
 */
#include "engine/colour/areas/coloured_boxes.h"

#include <gtest/gtest.h>

#include <memory>

#include "engine/model/outlines/page_tracing.h"
#include "engine/model/regions/region.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kWhiteEntry = 0, kBlackEntry = 1, kBlueEntry = 2;

POLY_VECT& add_area(POLY_BASE& around, const I2BOX& box, int colour) {
  auto* area = new POLY_VECT;
  area->set_box(box);
  area->set_color(colour);
  area->set_shape(ShapeFlag::rectangular, true);
  around.add_child(area);
  return *area;
}

/// A drawn page on which words stand in a blue box, in a table cell and beside a blue bar.
TEST(ColouredBoxes, HoldTheRegionsThatLieInThem) {
  CPage page;
  page.Attach(kBilevelImage, std::make_unique<CImage>(1000, 1000, 1));
  auto pdf = std::make_unique<PdfPageInfo>();
  pdf->textual = true;
  // One letter stands in the blue box, one in the white cell and one to the left of the bar, which
  // starts at column 500.
  for (const int y : {150, 450, 750}) {
    LETTER letter;
    letter.set_box({150, y, 170, y + 20});
    pdf->letters.AddLetter(letter);
  }
  page.SetPdfInfo(std::move(pdf));

  ColourRegions colours;
  colours.palette = {255, 255, 255, 0, 0, 0, 30, 60, 160};
  auto* ground = new POLY_VECT;
  ground->set_box({0, 0, 1000, 1000});
  ground->set_color(kWhiteEntry);
  colours.outlines.append_at_end(ground);
  POLY_VECT& blue = add_area(*ground, {100, 100, 900, 300}, kBlueEntry);
  // White inside black leaves a frame 4 pixels thick, like the rules around a table cell.
  add_area(add_area(*ground, {100, 400, 900, 600}, kBlackEntry), {104, 404, 896, 596}, kWhiteEntry);
  add_area(*ground, {500, 700, 900, 800}, kBlueEntry);

  OwnedNodes tree;
  POLY_REGN& root = make_page_outline(1000, 1000, tree);
  auto* text = new POLY_REGN;
  text->set_box({140, 140, 600, 180});
  root.add_child(text);
  new_outlines_from_pdf_letters(page, tree, colours);

  const POLY_REGN* box = as_region(text->parent);
  ASSERT_NE(box, &root);
  EXPECT_EQ(box->box, blue.box);
  EXPECT_EQ(box->get_color(), kBlueEntry);
  EXPECT_TRUE(box->test_flags(RegionFlag::boxed));
  EXPECT_TRUE(blue.test_flag(NodeFlag::made_region));
  for (const POLY_BASE* child : root.children) {
    // The bar must leave no region at the root, as its colour is blue and it is not the box. One
    // for the black frame is allowed but not required.
    EXPECT_TRUE(child == box || child->get_color() == kBlackEntry) << child->box.left << ", " << child->box.top;
  }
}

}  // namespace
}  // namespace tevk
