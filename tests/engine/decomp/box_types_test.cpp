/*
 * Checks how regions that aren't plain text get their final type. `type_nontext_region` decides
 * from statistics passed in directly, so its limits can be tested without any ink, while
 * `type_boxes` works on a tree of regions and outlines. Both change the types in place, and in
 * some cases those of the children as well. The tests therefore keep references to the nodes and
 * read them again after the call.
 */
#include "engine/decomp/box_types.h"

#include <gtest/gtest.h>

#include <utility>

#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/region_stats.h"
#include "tests/engine/decomp/region_trees.h"

namespace tevk {
namespace {

// The run points to the image, which in turn is assigned the page. The members are declared in
// that order, so whatever is pointed to is destroyed after what points to it.
class BoxTypesTest : public testing::Test {
 protected:
  BoxTypesTest() {
    image_.assign(&page_);
    run_.image = &image_;
    root_.set_box({0, 0, 1000, 1000});
  }

  static POLY_REGN& add_text(POLY_BASE& parent, const I2BOX& box, int text_score, bool is_inverse = false) {
    POLY_REGN& text = add_region(parent, TEXT_REGN, box);
    text.text_score = text_score;
    text.set_flags(RegionFlag::inverse, is_inverse);
    return text;
  }

  CImage page_{1, 1, 1};
  PIXELS image_;
  DecompositionRun run_;
  POLY_REGN root_;
};

// The cases come in pairs around a limit. With letters 30 pixels high on average, a text score of
// 351 is enough and 350 isn't; with letters of 15 pixels even 351 is too low. In the same way,
// text ink of 900 loses against a solid area of 1000, and 1100 wins.
TEST_F(BoxTypesTest, ContentTellsPicturesGraphicsAndTextAmongLines) {
  // Text of a tenth of an inch raises no limit.
  const struct {
    const char* what;
    SubtreeStats stats;
    REGION_TYPE type;
  } cases[] = {
      {"much text, more solid ink",
       {.text_score = 351, .text_height = 351 * 30, .text_ink_area = 900, .solid_area = 1000},
       PICTURE_REGN},
      {"much text, less solid ink",
       {.text_score = 351, .text_height = 351 * 30, .text_ink_area = 1100, .solid_area = 1000},
       NONBOX_REGN},
      {"too few letters",
       {.text_score = 350, .text_height = 350 * 30, .text_ink_area = 1100, .solid_area = 1000},
       PICTURE_REGN},
      {"too few for such small ones",
       {.text_score = 351, .text_height = 351 * 15, .text_ink_area = 1100, .solid_area = 1000},
       PICTURE_REGN},
      {"mostly lines", {.line_kind_area = 1000, .line_art_area = 1100, .solid_area = 1000}, GRAPHIC_REGN},
      {"mostly lines, but few", {.line_kind_area = 900, .line_art_area = 1000, .solid_area = 100}, PICTURE_REGN},
      {"text among lines",
       {.text_score = 400, .text_height = 400 * 30, .line_kind_area = 3000, .text_ink_area = 1100},
       NONBOX_REGN},
      {"labels of lines",
       {.text_score = 400, .text_height = 400 * 30, .line_kind_area = 3000, .text_ink_area = 1000},
       GRAPHIC_REGN},
  };
  for (const auto& [what, stats, type] : cases) {
    // Each case gets a region of its own, since the call overwrites the type.
    POLY_REGN& region = add_region(root_, GRAPHIC_REGN, {0, 0, 100, 100});
    type_nontext_region(run_, stats, region);
    EXPECT_EQ(region.region_type, type) << what;
  }
}

TEST_F(BoxTypesTest, ThePaperInADrawingIsNoText) {
  // The drawing covers 100 * 100 = 10000 pixels, so 5000 is exactly half of it. At that value the
  // child stays text, and one pixel more turns it into graphic content.
  for (const auto& [ink, type] : {std::pair(5000u, TEXT_REGN), std::pair(5001u, CONT_GR_REGN)}) {
    POLY_REGN& drawing = add_region(root_, GRAPHIC_REGN, {0, 0, 100, 100});
    const POLY_REGN& text = add_text(drawing, {10, 10, 90, 90}, 40);
    type_nontext_region(run_, {.text_score = 40, .text_ink_area = ink, .line_art_area = 400}, drawing);
    EXPECT_EQ(text.region_type, type) << ink;
  }
}

TEST_F(BoxTypesTest, BoxesWithLittleTextAreGraphics) {
  POLY_REGN& box = add_region(root_, BOX_REGN, {100, 100, 500, 500});
  POLY_REGN& text = add_text(box, {110, 110, 200, 150}, 40);
  add_outline(text, {110, 110, 130, 130});
  type_boxes(run_, box, true);
  EXPECT_EQ(box.region_type, BOX_REGN);
  EXPECT_EQ(text.region_type, TEXT_REGN);

  // The new outline covers 100 by 100 pixels, against 20 by 20 for the one in the text. The first
  // call left the types as they were, so the second starts from the same tree plus this outline.
  add_outline(box, {200, 200, 300, 300}).set_flag(NodeFlag::text_like, true);
  type_boxes(run_, box, true);
  EXPECT_EQ(box.region_type, GRAPHIC_REGN);
  EXPECT_EQ(text.region_type, CONT_GR_REGN);
  EXPECT_TRUE(box.test_flags(RegionFlag::own_outline));
}

TEST_F(BoxTypesTest, BoxesInTablesAreCells) {
  root_.region_type = CONT_TABLE_REGN;
  POLY_REGN& box = add_region(root_, BOX_REGN, {100, 100, 500, 500});
  type_boxes(run_, box, false);
  EXPECT_EQ(box.region_type, CELL_REGN);
}

TEST_F(BoxTypesTest, GraphicChildrenKeepTheirContentBelowThem) {
  POLY_REGN& child = add_region(root_, CONT_GR_REGN, {100, 100, 500, 500});
  POLY_STEP& ink = add_outline(child, {200, 200, 300, 300});
  POLY_REGN& noise = add_region(root_, CONT_GR_REGN, {600, 100, 700, 500});
  noise.set_graphic_hint(Hint::no);
  type_boxes(run_, root_, true);
  EXPECT_EQ(noise.region_type, NOISE_REGN);
  EXPECT_EQ(child.region_type, PICTURE_REGN);
  // A new region is put between the picture and its ink. The outline itself is moved, not copied,
  // so the reference `ink` stays valid, and both links have to agree: the child list of the new
  // region and the parent of the outline.
  ASSERT_EQ(child.children.size(), 1u);
  const POLY_REGN* content = as_region(child.children.front());
  EXPECT_EQ(content->region_type, CONT_GR_REGN);
  EXPECT_EQ(content->children.front(), &ink);
  EXPECT_EQ(ink.parent, content);
}

TEST_F(BoxTypesTest, MostTextTellsWhetherABoxIsInverse) {
  POLY_REGN& box = add_region(root_, BOX_REGN, {100, 100, 500, 500});
  box.set_graphic_hint(Hint::no);
  // Scores of 40 against 40 are a tie, which doesn't make the box inverse. The third text makes it
  // 80 to 40.
  add_text(box, {110, 110, 200, 150}, 40, true);
  add_text(box, {110, 210, 200, 250}, 40, false);
  type_boxes(run_, box, true);
  EXPECT_FALSE(box.test_flags(RegionFlag::inverse));
  add_text(box, {110, 310, 200, 350}, 40, true);
  type_boxes(run_, box, true);
  EXPECT_TRUE(box.test_flags(RegionFlag::inverse));
}

}  // namespace
}  // namespace tevk
