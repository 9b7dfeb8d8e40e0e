/*
 * Pins how a page is drawn into a coarse cell map, and how that map then turns text inside a
 * graphic into noise. Both tests give their graphics a plain line as well as a box before they
 * build the map.
 */
#include "engine/regions/columns/region_map.h"

#include <gtest/gtest.h>

#include "engine/blocking/region_lines.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

TEST(RegionMapTest, TellsWhatCoversEachCell) {
  TextPage text;
  text.add_text({{8, 8, 24, 16}});
  add_plain_line(text.add_other(GRAPHIC_REGN, {16, 8, 33, 16}), {16, 8, 33, 16});
  add_plain_line(text.add_other(CONT_REGN, {0, 0, 100, 100}), {0, 0, 100, 100});
  // Columns 0 to 5 fit cells of 8 pixels: text from 8 to 24 fills cells 1 and 2, and the graphic
  // ending at 33 still claims cell 4. The container leaves no bit.
  MapBuffer buffer = build_region_map(text.page);
  const CellMap map = buffer.map();
  EXPECT_EQ(map.width(), 319);
  EXPECT_EQ(map.height(), 413);
  const std::vector<uint8_t> row(map.row(1), map.row(1) + 6);
  constexpr uint8_t kBoth = cell::text | cell::picture;
  EXPECT_EQ(row, (std::vector<uint8_t>{0, cell::text, kBoth, cell::picture, cell::picture, 0}));
}

TEST(RegionMapTest, BlotsInAGraphicAreNoise) {
  TextPage text;
  const I2BOX picture{0, 0, 1000, 1000};
  add_plain_line(text.add_other(GRAPHIC_REGN, picture), picture);
  POLY_REGN& inside = text.add_text({{500, 500, 600, 530}});  // solid rectangles, which aren't like letters
  const POLY_REGN& outside = text.add_text({{1500, 500, 1600, 530}});
  demote_text_in_graphics(text.page, build_region_map(text.page).map());
  EXPECT_EQ(inside.region_type, NOISE_REGN);
  EXPECT_EQ(inside.parent, &text.root);
  EXPECT_EQ(text.page.text_regions.size(), 1u);
  EXPECT_EQ(text.page.text_regions.front(), &outside);
}

}  // namespace
}  // namespace tevk
