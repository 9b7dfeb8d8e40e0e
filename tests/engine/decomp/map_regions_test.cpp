/*
 * Draws small cell maps with letters, turns them into regions with regions_from_map and checks how
 * many come out and which boxes they have. The same map is converted twice, once for outer borders
 * alone and once with holes, so the two lists can be compared.
 */
#include "engine/decomp/map_regions.h"

#include <gtest/gtest.h>

#include <string_view>
#include <vector>

#include "tests/engine/decomp/region_trees.h"
#include "tests/engine/model/polygons.h"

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
  // The map points into cells_, so it's valid only as long as this object.
  CellMap map() { return {cells_.data(), width_, height_}; }

 private:
  // A line cell also carries the text_area bit, and yet it has to part two stretches of text
  // below.
  static uint8_t code_of(char letter) {
    switch (letter) {
      case 't':
        return cell::text | cell::text_area;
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

TEST(MapRegionsTest, EachStretchOfTextBecomesARegion) {
  DrawnMap drawn({
      "........",
      ".ttdltt.",
      ".t.tltt.",
      ".tttl.p.",
      "........",
  });
  DLIST<POLY_REGN> regions;
  regions_from_map(drawn.map(), MapLevels::outer, regions);
  ASSERT_EQ(regions.size(), 2u);
  EXPECT_EQ(regions.front()->region_type, TEXT_REGN);
  // Cells are 8 pixels wide, so this is columns 1 to 3 and rows 1 to 3. The column of lines at 4
  // isn't in either box, and the picture cell yields no region.
  EXPECT_EQ(regions.front()->box, I2BOX(8, 8, 32, 32));
  EXPECT_EQ(regions.back()->box, I2BOX(40, 8, 56, 24));

  DLIST<POLY_REGN> with_holes;
  regions_from_map(drawn.map(), MapLevels::outer_and_holes, with_holes);
  ASSERT_EQ(with_holes.size(), 3u);
  // The empty cell at column 2, row 2 is the hole, listed right after the region around it.
  EXPECT_EQ(with_holes.next_of(with_holes.front())->box, I2BOX(16, 16, 24, 24));
  for (DLIST<POLY_REGN>* list : {&regions, &with_holes}) {
    while (POLY_REGN* region = list->pop_front()) delete_poly(region);
  }
}

}  // namespace
}  // namespace tevk
