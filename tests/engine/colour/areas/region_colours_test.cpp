/*
 * Hands the colours of areas on to the regions of a page. Regions hang in a tree under root_,
 * areas in colours_ under a paper ground that the fixture adds first, and combine_parser_outlines
 * brings the two together. Regions must be added before that call, and their colour, type and
 * parent are looked at after it.
 */
#include "engine/colour/areas/region_colours.h"

#include <gtest/gtest.h>

#include "engine/model/outlines/page_tracing.h"

namespace tevk {
namespace {

constexpr int kPaper = 1, kBlue = 2;

POLY_VECT& add_area(ColourRegions& colours, const I2BOX& box, int colour) {
  auto* area = new POLY_VECT;
  area->set_box(box);
  area->set_color(colour);
  area->set_shape(ShapeFlag::rectangular, true);
  // The first area becomes the ground; later ones go straight into it, whatever their box.
  if (colours.outlines.empty()) {
    colours.outlines.append_at_end(area);
  } else {
    colours.outlines.front()->add_child(area);
  }
  return *area;
}

class RegionColours : public testing::Test {
 protected:
  RegionColours() {
    root_ = &make_page_outline(1000, 1000, tree_);
    add_area(colours_, {0, 0, 1000, 1000}, kPaper);
  }
  // The regions listed here hang in tree_ as well, so the list just lets go of them.
  ~RegionColours() override { others_.shallow_clear(); }

  POLY_REGN& add_region(const I2BOX& box, REGION_TYPE type = TEXT_REGN) {
    auto* region = new POLY_REGN;
    region->set_box(box);
    region->region_type = type;
    root_->add_child(region);
    return *region;
  }

  OwnedNodes tree_;
  POLY_REGN* root_;
  ISLIST<POLY_REGN> others_;
  ColourRegions colours_;
};

TEST_F(RegionColours, TextTakesTheColourBehindIt) {
  POLY_REGN& heading = add_region({120, 120, 880, 180});
  POLY_REGN& note = add_region({120, 220, 880, 280});
  POLY_REGN& below = add_region({100, 600, 900, 900});
  add_area(colours_, {100, 100, 900, 300}, kBlue);
  combine_parser_outlines(tree_, others_, colours_, false);
  EXPECT_EQ(heading.get_color(), kBlue);
  EXPECT_EQ(note.get_color(), kBlue);
  EXPECT_EQ(below.get_color(), kPaper);
  // Made by the call: both texts were children of the root before it.
  const POLY_REGN* box = as_region(heading.parent);
  ASSERT_EQ(box, note.parent) << "a coloured box holds both";
  EXPECT_EQ(box->region_type, CONT_REGN);
  EXPECT_EQ(box->parent, root_);
  EXPECT_TRUE(others_.contains(box));
  EXPECT_TRUE(colours_.outlines.empty());
}

TEST_F(RegionColours, AFilledBoxIsNoNoise) {
  POLY_REGN& box = add_region({100, 100, 900, 300}, NOISE_REGN);
  for (auto set : {&POLY_REGN::set_text_hint, &POLY_REGN::set_table_hint, &POLY_REGN::set_graphic_hint}) {
    (box.*set)(Hint::no);
  }
  // At most 4 pixels off the region on each side, so the region itself takes the colour and gets
  // no further box around it.
  add_area(colours_, {102, 98, 904, 301}, kBlue);
  combine_parser_outlines(tree_, others_, colours_, false);
  EXPECT_EQ(box.region_type, BOX_REGN);
  EXPECT_EQ(box.get_color(), kBlue);
  EXPECT_EQ(box.parent, root_);
}

}  // namespace
}  // namespace tevk
