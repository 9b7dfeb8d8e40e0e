/*
 * Converts between cell maps and region lists and checks both directions. Maps drawn with letters
 * are turned into regions whose boxes, order and text direction are compared; in the last test a
 * tree of regions is drawn back into a map. Boxes are in pixels, eight to a cell. Regions made
 * from a map belong to the test, which deletes them at the end.
 */
#include "engine/decomp/maps/map_regions.h"

#include <gtest/gtest.h>

#include <string_view>
#include <vector>

#include "engine/decomp/maps/region_maps.h"
#include "tests/engine/decomp/region_trees.h"

namespace tevk {
namespace {

/// A map drawn with a letter for each cell.
class DrawnMap {
 public:
  explicit DrawnMap(const std::vector<std::string_view>& rows)
      : width_(static_cast<int>(rows[0].size())), height_(static_cast<int>(rows.size())) {
    for (std::string_view row : rows) {
      for (char letter : row) cells_.push_back(code_of(letter));
    }
  }
  // Points into this object's cells, so the drawing has to outlive the map.
  CellMap map() { return {cells_.data(), width_, height_}; }

 private:
  // These letters differ from those of PictureMap: here t, u, v and l all carry the text-area mark
  // as well. Unlisted characters mean an empty cell.
  static uint8_t code_of(char letter) {
    switch (letter) {
      case 't':
        return cell::text | cell::text_area;
      case 'u':
        return cell::text_area | cell::upright;
      case 'v':
        return cell::text_area | cell::vertical;
      case 'd':
        return cell::doubtful;
      case 'l':
        return cell::line | cell::text_area;
      case 'p':
        return cell::picture;
      default:
        return 0;
    }
  }

  int width_;
  int height_;
  std::vector<uint8_t> cells_;
};

// Each region is taken off the list before it is deleted, so the list never holds a dead one.
void delete_regions(DLIST<POLY_REGN>& regions) {
  while (POLY_REGN* region = regions.pop_front()) delete_poly(region);
}

TEST(MapRegionsTest, EachStretchOfTextBecomesARegion) {
  DrawnMap drawn({
      "........",
      ".ttdltt.",
      ".t.tltt.",
      ".tttl.p.",
      "........",
  });
  DLIST<POLY_REGN> regions;
  // The line cells in column 4 carry the text-area mark too and still split the text in two. The
  // picture cell below the right stretch doesn't enlarge it.
  regions_from_map(drawn.map(), MapLevels::outer, regions);
  ASSERT_EQ(regions.size(), 2u);
  EXPECT_EQ(regions.front()->region_type, TEXT_REGN);
  // Columns 1 to 3 and rows 1 to 3, with the far sides exclusive: 8 to 32.
  EXPECT_EQ(regions.front()->box, I2BOX(8, 8, 32, 32));
  EXPECT_EQ(regions.back()->box, I2BOX(40, 8, 56, 24));

  DLIST<POLY_REGN> with_holes;
  regions_from_map(drawn.map(), MapLevels::outer_and_holes, with_holes);
  ASSERT_EQ(with_holes.size(), 3u);
  // The empty cell (2, 2) is enclosed by text. As a hole it comes directly after the region around
  // it and before the next stretch.
  EXPECT_EQ(with_holes.next_of(with_holes.front())->box, I2BOX(16, 16, 24, 24));
  delete_regions(regions);
  delete_regions(with_holes);
}

TEST(MapRegionsTest, RegionsKnowHowTheirTextRuns) {
  DrawnMap drawn({"....", ".vv.", ".vu.", "....", ".uu."});
  DLIST<POLY_REGN> regions;
  regions_from_map(drawn.map(), MapLevels::outer, regions);
  ASSERT_EQ(regions.size(), 2u);
  // Three vertical cells against one upright are enough for the flag.
  EXPECT_TRUE(regions.front()->test_flags(RegionFlag::vertical_text));
  EXPECT_FALSE(regions.back()->test_flags(RegionFlag::vertical_text));
  delete_regions(regions);
}

TEST(MapRegionsTest, GraphicsInsideOtherRegionsAreDrawn) {
  TTBK_INFO maps;
  maps.set_size(10, 10);
  const CellMap classes = maps.class_map();
  // This mark lies in the text region, cells 0 to 2, and has to vanish when the regions are drawn.
  classes.set(1, 1, cell::picture);
  POLY_REGN page;
  page.set_box({0, 0, 80, 80});
  add_region(page, TEXT_REGN, {0, 0, 24, 24});
  POLY_REGN& box = add_region(page, BOX_REGN, {40, 40, 80, 80});
  add_region(box, CONT_GR_REGN, {40, 40, 56, 56});
  draw_region_map(page, {{0, 0}, classes, maps.score_map()});
  EXPECT_EQ(classes.at(1, 1), 0);
  // Cell 6 is in the graphics region, 40 to 56 pixels. Cell 9 is in the surrounding box alone,
  // which leaves no mark of its own.
  EXPECT_EQ(classes.at(6, 6), cell::picture);
  EXPECT_EQ(classes.at(9, 9), 0);
}

}  // namespace
}  // namespace tevk
