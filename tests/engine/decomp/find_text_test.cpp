/*
 * Checks how areas of a cell map turn into text regions. Letters are added as groups of one
 * region, `find_text` compares them with the areas drawn in the map, and outlines that belong to
 * text move below a new region. The tests see this by asking for the parent of an outline: it is
 * still `region_` if nothing was found. Map cells are 8 pixels wide and high.
 */
#include "engine/decomp/find_text.h"

#include <gtest/gtest.h>

#include "engine/decomp/decomposition_run.h"
#include "host/page/page.h"
#include "tests/engine/decomp/maps/map_picture.h"
#include "tests/engine/decomp/region_trees.h"

namespace tevk {
namespace {

class FindTextTest : public testing::Test {
 protected:
  // Page, image, pixels and run are chained here, which is how a flag set on `page_` can reach
  // `find_text`.
  FindTextTest() {
    image_.SetParentPage(&page_);
    pixels_.assign(&image_);
    run_.image = &pixels_;
    run_.tree_given = true;  // the areas aren't cut
    region_.set_box({0, 0, 160, 80});
  }

  // The outline hangs in the region's tree and the group in its list, and `find_text` needs both.
  CHAR_GROUP& add_letter(int x, int y, int size, int align_score = 10) {
    CHAR_GROUP* group = group_init_from_outline(&add_outline(region_, {x, y, x + size, y + size}));
    group->align_score = static_cast<int16_t>(align_score);
    region_.groups.append_at_end(group);
    return *group;
  }

  CPage page_;
  CImage image_{160, 80, 1};
  PIXELS pixels_;
  DecompositionRun run_;
  POLY_REGN region_;
  PictureMap map_{{
      "....................",
      ".aaaaQa...aaa...aa..",
      ".aaQQaa...a.Q...aa..",
      ".aaaaaa...aaa.......",
      "....................",
  }};
};

TEST_F(FindTextTest, AreasWithLettersBecomeText) {
  const CHAR_GROUP& letter = add_letter(20, 12, 10, 751);
  const CHAR_GROUP& speck = add_letter(130, 12, 2);
  const CHAR_GROUP& in_ring = add_letter(82, 9, 6);
  find_text(run_, region_, map_.maps());
  const POLY_REGN* text = as_region(letter.outlines.front()->parent);
  EXPECT_EQ(text->region_type, TEXT_REGN);
  // Columns 1 to 6 and rows 1 to 3 of the map, times 8, give this box: the region takes the extent
  // of the area, not that of its letter.
  EXPECT_EQ(text->box, I2BOX(8, 8, 56, 32));
  EXPECT_EQ(as_region(in_ring.outlines.front()->parent)->box, I2BOX(80, 8, 104, 32));
  EXPECT_EQ(speck.outlines.front()->parent, &region_);
  EXPECT_EQ(region_.groups.size(), 1u);
  // The directions of text are gone; the area with many aligned letters is marked.
  const Picture found = {
      "....................",  //
      ".++++Q+...aaa...aa..",  //
      ".++QQ++...aa#...aa..",  //
      ".++++++...aaa.......",  //
      "....................",
  };
  EXPECT_EQ(map_.picture(), found);
}

TEST_F(FindTextTest, MarksOnARuleGoToTheLettersBesideThem) {
  add_letter(20, 12, 10);
  add_letter(32, 12, 10);
  // At 58 it lies in column 7, just outside the area that ends at pixel 56, so the map alone
  // wouldn't give it to the text. It is 4 pixels from the last letter; the other speck is 66 away.
  const CHAR_GROUP& full_stop = add_letter(58, 20, 2);
  const CHAR_GROUP& far_speck = add_letter(120, 20, 2);
  const CHAR_GROUP& letter = add_letter(44, 12, 10);
  auto* rule = new CLUMP;
  rule->box = {10, 23, 150, 24};
  region_.rule_lines.append_at_end(rule);
  find_text(run_, region_, map_.maps());
  EXPECT_EQ(full_stop.outlines.front()->parent, letter.outlines.front()->parent);
  EXPECT_EQ(far_speck.outlines.front()->parent, &region_);
}

TEST_F(FindTextTest, ARegionKnownAsTextStaysWhole) {
  const CHAR_GROUP& letter = add_letter(20, 12, 10);
  region_.region_type = TEXT_REGN;
  region_.set_text_hint(Hint::yes);
  find_text(run_, region_, map_.maps());
  EXPECT_EQ(letter.outlines.front()->parent, &region_);
  EXPECT_EQ(region_.text_score, 10);
  // This cell was blank in the drawing, so the whole region is marked and not just the area with
  // the letter.
  EXPECT_EQ(map_.maps().classes.at(0, 0), cell::text_area);
}

TEST_F(FindTextTest, HintsAndTagsRuleTextOut) {
  POLY_REGN outer;
  outer.set_text_hint(Hint::no);
  region_.parent = &outer;
  const CHAR_GROUP& letter = add_letter(20, 12, 10);
  // Repeated calls are possible because a run that finds nothing leaves the letter below
  // `region_`.
  auto is_found = [&] {
    find_text(run_, region_, map_.maps());
    return letter.outlines.front()->parent != &region_;
  };
  region_.set_text_hint(Hint::no);
  EXPECT_FALSE(is_found());
  region_.set_text_hint(Hint::undecided);
  page_.SetPreprocFlags(PreprocFlag::Tagged, true);
  EXPECT_FALSE(is_found());
  outer.set_flags(RegionFlag::protected_zone, true);
  EXPECT_TRUE(is_found());
  // `outer` is destroyed at the end of this test, before the fixture's region, which mustn't keep
  // pointing to it.
  region_.parent = nullptr;
}

}  // namespace
}  // namespace tevk
