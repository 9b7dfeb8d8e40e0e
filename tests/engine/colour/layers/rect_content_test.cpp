/*
 * Checks how rectangles of a page are judged by their pixels and how they lie to each other and to
 * zones. The pixel tests share a white page of 100 by 100 with a black box of 20 by 20, so the
 * expected counts can be worked out by hand. The zone test uses a page of its own, and the filter
 * test nine bytes.
 */
#include "engine/colour/layers/rect_content.h"

#include <gtest/gtest.h>

#include "engine/colour/layers/selector.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr tagRECT kBox{20, 20, 40, 40};

/// White, with a black box.
CImage page_with_box(int bits_per_pixel) {
  CImage page(100, 100, bits_per_pixel);
  std::ranges::fill(page.data(), 255);
  for (int y = kBox.top; y < kBox.bottom; ++y) {
    // Offsets and lengths are counted in bytes, which works for 8 and 24 bits per pixel but not
    // for 1.
    std::fill_n(page.row(y) + kBox.left * bits_per_pixel / 8, kBox.width() * bits_per_pixel / 8, 0);
  }
  return page;
}

TEST(RectContent, TellsDarkFromLight) {
  const CImage colours = page_with_box(24), grey = page_with_box(8);
  // The area is 20 by 10 pixels and its left half lies in the box: 100 dark, 100 light.
  const DarkLightPixels found = count_dark_light_pixels(colours, {30, 30, 50, 40});
  EXPECT_EQ(found.dark, 100);
  EXPECT_EQ(found.light, 100);
  const struct {
    tagRECT area;
    int kind;
  } cases[] = {{{30, 30, 50, 40}, 0}, {kBox, 2}, {{100, 0, 120, 20}, -1}};
  for (const auto& [area, kind] : cases) EXPECT_EQ(rect_histogram_class(grey, area), kind) << area.left;
  CImage shades = grey;
  // Five shades from 0 to 160, one pixel of each, make an area that is neither plain dark nor
  // split in two.
  for (int i = 0; i < 5; ++i) shades.row(50)[i] = static_cast<uint8_t>(40 * i);
  EXPECT_EQ(rect_histogram_class(shades, {0, 50, 5, 51}), 1);

  CImage ink(100, 100, 1);
  ink.SetRect(kBox);
  for (const int right : {41, 45}) {  // 20 and 100 pixels of paper to 400 of ink
    POLY_VECT area;
    area.set_box({20, 20, right, 40});
    // Paper at a twentieth of the ink still passes as uniform; at a quarter it doesn't.
    EXPECT_EQ(binarized_background_is_uniform(area, ink), right == 41);
  }
}

TEST(RectContent, GrowsUntilWhatItCutsLiesInside) {
  const CImage colours = page_with_box(24);
  tagRECT area{30, 25, 35, 30};
  EXPECT_TRUE(grow_rect_to_white_margin(colours, area, 3));
  EXPECT_EQ(area, kBox);
  // The box already has its white margin, so nothing grows and the answer is false.
  EXPECT_FALSE(grow_rect_to_white_margin(colours, area, 3));
  EXPECT_EQ(rect_containment(kBox, {25, 25, 30, 30}), 1);
  EXPECT_EQ(rect_containment({25, 25, 30, 30}, kBox), 2);
  EXPECT_EQ(rect_containment({25, 25, 50, 30}, kBox), 0);
}

TEST(RectContent, FindsTheNextTextZoneAround) {
  CPage page;
  page.load(CImage(100, 100, 1));
  for (const ZONETYPE type : {WT_GRAPHIC, WT_TABLE, WT_FLOW}) {
    CZone zone;
    zone.type = type;
    zone.SetRect({0, 0, 50, 50});
    page.InsertOCRZone(page.OCRZoneCount(), zone);
  }
  int index = 2;
  EXPECT_FALSE(find_zone_containing_rect(kBox, page, index)) << "without a region";
  EXPECT_EQ(index, 2);
  // The index is both where the search starts and where the answer goes. The three zones cover the
  // same square, so their type and order decide: from the graphic at 0 it moves on to the table at
  // 1.
  index = 0;
  find_zone_containing_rect(kBox, page, index);
  EXPECT_EQ(index, 1);
  find_zone_containing_rect({40, 40, 60, 60}, page, index);
  EXPECT_EQ(index, 1) << "none";
}

TEST(MrcFilter, TakesTheMeanOfFour) {
  CImage image(3, 3, 8);
  // The first value is (0 + 40 + 80 + 40) / 4 = 40. At the right edge the last column counts
  // twice, (80 + 80 + 0 + 0) / 4 = 40, and the bottom row repeats the result of the row above.
  const uint8_t before[] = {0, 40, 80, 80, 40, 0, 0, 0, 0}, after[] = {40, 40, 40, 30, 10, 0, 30, 10, 0};
  std::ranges::copy(before, image.data().begin());
  mrc_filter_2x2(image);
  EXPECT_TRUE(std::ranges::equal(image.data(), after));
}

}  // namespace
}  // namespace tevk
