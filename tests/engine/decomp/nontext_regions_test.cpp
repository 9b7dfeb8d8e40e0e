/*
 * Forms regions from the cells that are neither text nor separators, and moves the page's ink into
 * them. The first test looks at the bare conversion of a map; the others run the whole extraction
 * on a region of 400 pixels, or 50 cells, and examine the tree it leaves. Outlines, groups and map
 * have to be in place before the call, since it works on all three.
 */
#include "engine/decomp/nontext_regions.h"

#include <gtest/gtest.h>

#include "engine/decomp/decomposition_run.h"
#include "tests/engine/decomp/maps/map_picture.h"
#include "tests/engine/decomp/region_trees.h"

namespace tevk {
namespace {

class NontextRegionsTest : public testing::Test {
 protected:
  NontextRegionsTest() {
    image_.assign(&page_);
    run_.image = &image_;
    region_.set_box({0, 0, 400, 400});
  }

  CImage page_{400, 400, 1};
  PIXELS image_;
  DecompositionRun run_;
  POLY_REGN region_;
};

TEST_F(NontextRegionsTest, EachStretchWithoutTextOrLinesIsARegion) {
  PictureMap map({
      "........",
      ".psd|vv.",
      ".p.t|vv.",
      "........",
  });
  DLIST<POLY_REGN> regions = copy_map_to_regions(map.maps().classes);
  ASSERT_EQ(regions.size(), 2u);
  // Picture, speck and doubtful cells join into one stretch. The separator in column 4 keeps it
  // apart from the bridged cells on the right, which form a region too.
  EXPECT_EQ(regions.front()->box, I2BOX(8, 8, 32, 24));
  EXPECT_EQ(regions.back()->box, I2BOX(40, 8, 56, 24));
  while (POLY_REGN* region = regions.pop_front()) delete_poly(region);
}

TEST_F(NontextRegionsTest, AreasTakeTheirInkAndLeaveTheRest) {
  POLY_STEP& ink = add_outline(region_, {20, 20, 60, 60});
  POLY_STEP& speck = add_outline(region_, {204, 20, 210, 30});
  POLY_REGN& text = add_region(region_, TEXT_REGN, {8, 200, 300, 240});
  speck.set_flag(NodeFlag::clump, true);
  // The speck is both a child of the region and the outline of a group, and must still be both
  // after the call.
  region_.groups.append_at_end(group_init_from_outline(&speck));
  Picture cells(50, std::string(50, '.'));
  // Columns and rows 2 to 7, pixels 16 to 64, around the ink at 20 to 60.
  for (int y = 2; y < 8; ++y) cells[y].replace(2, 6, "pppppp");
  cells[3].replace(25, 2, "ss");
  PictureMap map(cells);

  extract_map_regions(run_, region_, map.maps());
  const POLY_REGN* picture = as_region(ink.parent);
  EXPECT_EQ(picture->region_type, PICTURE_REGN);
  // The new region has the box of its cells, not of its ink.
  EXPECT_EQ(picture->box, I2BOX(16, 16, 64, 64));
  // The area of speck cells over it, in columns 25 and 26, makes no region.
  EXPECT_EQ(speck.parent, &region_);
  EXPECT_EQ(region_.groups.size(), 1u);
  // The new picture, the speck and the text region; the ink now hangs below the picture.
  EXPECT_EQ(region_.children.size(), 3u);
  EXPECT_EQ(text.parent, &region_);
}

TEST_F(NontextRegionsTest, WideBridgesAreTakenDown) {
  // Two areas of twelve rows, four rows apart, and ink in both.
  Picture cells(50, std::string(50, '.'));
  // Rows 14 to 17 are the bridge, six cells wide. Had it stayed, both areas would be one region
  // from 16 to 240.
  for (int y = 2; y < 30; ++y) cells[y].replace(2, 6, y < 14 || y >= 18 ? "pppppp" : "vvvvvv");
  add_outline(region_, {20, 20, 60, 100});
  add_outline(region_, {20, 150, 60, 230});
  PictureMap map(cells);
  extract_map_regions(run_, region_, map.maps());
  ASSERT_EQ(region_.children.size(), 2u);
  EXPECT_EQ(region_.children.front()->box, I2BOX(16, 16, 64, 112));
  EXPECT_EQ(region_.children.back()->box, I2BOX(16, 144, 64, 240));
}

TEST_F(NontextRegionsTest, AHintDecidesForTheWholeRegion) {
  add_outline(region_, {20, 20, 60, 60});
  PictureMap map(Picture(50, std::string(50, 'p')));
  region_.set_graphic_hint(Hint::yes);
  extract_map_regions(run_, region_, map.maps());
  // The region itself becomes the picture, instead of getting one as a child.
  EXPECT_EQ(region_.region_type, PICTURE_REGN);
  // Undoes the first run, so that the second starts from a container again.
  region_.region_type = CONT_REGN;
  region_.set_graphic_hint(Hint::no);
  extract_map_regions(run_, region_, map.maps());
  EXPECT_EQ(region_.region_type, CONT_REGN);
  // Just the outline from the start: with the hint against graphics, even a map full of picture
  // cells yields no region.
  EXPECT_EQ(region_.children.size(), 1u);
}

}  // namespace
}  // namespace tevk
