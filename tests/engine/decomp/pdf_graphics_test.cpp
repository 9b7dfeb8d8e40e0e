/*
 * Checks how regions of a page change their type between text, graphics and pictures. Each test
 * hangs regions and outlines below region_, runs one pass over it and then looks at types, parents
 * and, for the cleanup, at the cell map. Passes may move nodes to another parent, so the tests
 * hold references to nodes and don't look them up by position.
 */
#include "engine/decomp/pdf_graphics.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/maps/map_picture.h"
#include "tests/engine/decomp/region_trees.h"

namespace tevk {
namespace {

class PdfGraphicsTest : public testing::Test {
 protected:
  PdfGraphicsTest() { region_.set_box({0, 0, 800, 800}); }

  /// A container that groups of text cover.
  static POLY_REGN& add_text_like(POLY_BASE& parent, const I2BOX& box) {
    POLY_REGN& graphic = add_region(parent, CONT_GR_REGN, box);
    // The group is made from an outline as large as the region, so text covers the region
    // completely.
    CHAR_GROUP* group = group_init_from_outline(&add_outline(graphic, box));
    group->decomp_class = cell::text;
    graphic.groups.append_at_end(group);
    return graphic;
  }

  POLY_REGN region_;
};

TEST_F(PdfGraphicsTest, BoxesAndTablesWithoutTextAreGraphics) {
  POLY_REGN& drawing = add_region(region_, BOX_REGN, {8, 8, 108, 108});
  add_outline(drawing, {20, 20, 60, 60});
  POLY_REGN& text_box = add_region(region_, BOX_REGN, {208, 8, 308, 108});
  // The outline lies in a text region, and this nested region is what keeps the box a box.
  add_outline(add_region(text_box, TEXT_REGN, {210, 10, 300, 100}), {220, 20, 260, 60});
  POLY_REGN& chart = add_region(region_, TABLE_REGN, {8, 208, 88, 288});
  chart.set_text_hint(Hint::no);
  add_outline(chart, {20, 220, 60, 260});
  // Has no text region either, but carries a long rule line and is expected to stay a table.
  POLY_REGN& table = add_region(region_, TABLE_REGN, {208, 208, 288, 288});
  CLUMP* rule = new CLUMP;
  rule->length = 1600;
  table.rule_lines.append_at_end(rule);
  PictureMap map(Picture(50, std::string(50, '.')));

  pdf_nontext_cleanup(region_, map.maps());
  EXPECT_EQ(drawing.region_type, CONT_GR_REGN);
  EXPECT_EQ(text_box.region_type, BOX_REGN);
  EXPECT_EQ(chart.region_type, CONT_GR_REGN);
  // The hint is reset together with the type; the old "no" doesn't stay on the new graphic.
  EXPECT_EQ(chart.text_hint(), Hint::undecided);
  EXPECT_EQ(table.region_type, TABLE_REGN);
  // With cells of 8 pixels, cell (1, 26) starts at (8, 208), the chart's corner, and cell (26, 26)
  // at (208, 208), the table's. Only what became a graphic is marked as picture.
  EXPECT_EQ(map.maps().classes.at(1, 26), cell::picture);
  EXPECT_EQ(map.maps().classes.at(26, 26), 0);
}

TEST_F(PdfGraphicsTest, TextInsideOrBesideAnAreaIsText) {
  POLY_REGN picture;
  picture.set_box({0, 0, 400, 400});
  picture.region_type = PICTURE_REGN;
  POLY_REGN& inside = add_text_like(region_, {10, 10, 100, 100});
  // Starts at x = 500, beyond the picture's right side at 400, and so keeps its type.
  POLY_REGN& outside = add_text_like(region_, {500, 10, 600, 100});
  retype_text_like_graphics(region_, picture);
  EXPECT_EQ(inside.region_type, TEXT_REGN);
  EXPECT_EQ(outside.region_type, CONT_GR_REGN);

  picture.region_type = NONBOX_REGN;
  // This one is a child of the area itself, unlike the two above, which are its neighbours in
  // region_.
  POLY_REGN& among_lines = add_text_like(picture, {110, 110, 200, 200});
  retype_text_like_graphics(region_, picture);
  EXPECT_EQ(among_lines.region_type, TEXT_REGN);
  // Text found within the area moves up to region_, and the area gives it up, so that the node has
  // one parent.
  EXPECT_EQ(among_lines.parent, &region_);
  EXPECT_TRUE(picture.children.empty());
}

TEST_F(PdfGraphicsTest, LargeStraightOutlinesArePictures) {
  POLY_STEP& photo = add_outline(region_, {100, 100, 300, 200}, kStraightEdges);
  POLY_REGN& caption = add_region(region_, TEXT_REGN, {120, 150, 200, 170});
  // As wide as the photo and just as straight, but 10 pixels high instead of 100, which is too
  // thin for a picture.
  POLY_STEP& rule = add_outline(region_, {100, 300, 300, 310}, kStraightEdges);
  make_pictures_of_outlines(region_, 300);
  // The new region takes the outline as its child, so it is reached through the photo's parent.
  const POLY_REGN* picture = as_region(photo.parent);
  EXPECT_EQ(picture->region_type, PICTURE_REGN);
  EXPECT_EQ(picture->as_rectangle(), photo.box);
  // The caption was a sibling of the photo; what lies within the outline goes into the picture
  // with it.
  EXPECT_EQ(caption.parent, picture);
  EXPECT_EQ(rule.parent, &region_);
}

}  // namespace
}  // namespace tevk
