/*
 * Combines a page-wide separator map with the map of one region, and turns picture cells into
 * outlines below a region. The merge runs at one of two stages, and the tests show that text gives
 * way at the first and holds its ground at the second. Expected pictures are those of the region's
 * map.
 */
#include "engine/decomp/maps/page_map_merge.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

/// Merges separators that cover the page into a region that lies one cell to the right and below.
Picture merge(const Picture& separators, const Picture& classes, MergeStage stage) {
  POLY_REGN region;
  region.set_box({8, 8, 8 + 8 * static_cast<int>(classes[0].size()), 8 + 8 * static_cast<int>(classes.size())});
  // The region's map starts at (8, 8), so its cell (0, 0) lies over cell (1, 1) of the page.
  PictureMap page(separators), map(classes, region.box.top_left());
  merge_page_separators(page.maps().classes, region, map.maps(), stage);
  return map.picture();
}

TEST(PageMapMergeTest, SpecksOfThePageTakeTextsPlaceBeforehand) {
  const Picture separators = {
      "......",  //
      ".sp.s.",  //
      "......",
  };
  // Over the four cells the page has speck, picture, nothing, speck. Text and text area under a
  // speck become picture; the empty cell under the page's picture stays empty.
  EXPECT_EQ(merge(separators, {"T.ta"}, MergeStage::before_text), Picture({"p.tp"}));
}

TEST(PageMapMergeTest, TextProtectsTheCellsBehindIt) {
  const Picture separators(7, "ppppppp");
  const Picture classes = {
      ".....",  //
      "..a..",  //
      ".....",  //
      ".....",
  };
  const Picture merged = {
      "ppppp",  //
      "ppa.p",  //
      "p...p",  //
      "ppppp",
  };
  // The text area at (2, 1) keeps the cell to its right and the three below it free. Those to its
  // left and above are filled from the page.
  EXPECT_EQ(merge(separators, classes, MergeStage::after_nontext), merged);
}

TEST(PageMapMergeTest, PictureCellsWithHolesHangBelowTheRegion) {
  PictureMap map(
      {
          "........",
          ".ppp.pp.",
          ".p.p.pp.",
          ".ppp....",
          "........",
      },
      {100, 200});
  POLY_REGN region;
  region.set_box({100, 200, 164, 240});
  region.region_type = CELL_REGN;
  // A region of this type gets no outlines, and the same map serves for the second call.
  outlines_from_nontext_cells(region, map.maps());
  EXPECT_TRUE(region.children.empty());
  region.region_type = CONT_REGN;
  outlines_from_nontext_cells(region, map.maps());
  ASSERT_EQ(region.children.size(), 1u);
  EXPECT_EQ(region.children.front()->kind, POLYT_VECT);
  // Only the ring in columns 1 to 3, with its hole at (2, 2), yields an outline. The solid block
  // of two by two cells yields none.
  EXPECT_EQ(region.children.front()->box, I2BOX(108, 208, 132, 232));
}

}  // namespace
}  // namespace tevk
