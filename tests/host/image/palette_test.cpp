/*
 * Palettes are made from weighted colours and from images. A set of 250 colours must be kept
 * exactly, the many colours of a ramp must stay near their own, and pixels outside the given areas
 * must make do with colours from inside.
 */
#include "host/image/palette.h"

#include <gtest/gtest.h>

#include "host/image/depth.h"

namespace tevk {
namespace {

CImage colour_ramp(int width, int height) {
  CImage image(width, height, 24);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      uint8_t* rgb = image.row(y) + 3 * x;
      rgb[0] = static_cast<uint8_t>(255 * x / width);
      rgb[1] = static_cast<uint8_t>(255 * y / height);
      rgb[2] = static_cast<uint8_t>(128 + 100 * (x / 40 % 2));
    }
  }
  return image;
}

TEST(PaletteTest, FewColoursAreKeptExactly) {
  std::vector<WeightedColour> colours;
  for (int i = 0; i < 300; ++i) {
    // Entries 250 to 299 repeat the shades 0 to 49, so the 300 entries hold 250 colours, few
    // enough for an image of 8 bits.
    const auto shade = static_cast<uint8_t>(i % 250);
    colours.push_back({shade, 7, static_cast<uint8_t>(255 - shade), i % 3 ? 1u : 100000u});
  }
  const ChosenPalette chosen = ConvertPaletteFromColorObject(colours);
  for (std::size_t i = 0; i < colours.size(); ++i) {
    const uint8_t* entry = &chosen.palette[3 * chosen.indices[i]];
    ASSERT_EQ(entry[0], colours[i].red);
    ASSERT_EQ(entry[1], colours[i].green);
    ASSERT_EQ(entry[2], colours[i].blue);
  }
}

TEST(PaletteTest, ManyColoursStayNearTheirOwn) {
  const CImage image = colour_ramp(400, 300);
  const CImage result = ImgTransformPalette(image);
  ASSERT_EQ(result.bits_per_pixel(), 8);
  const CImage back = to_colour(result);
  int worst = 0;
  for (std::size_t i = 0; i < back.data().size(); ++i) {
    worst = std::max(worst, std::abs(back.data()[i] - image.data()[i]));
  }
  EXPECT_LE(worst, 28);
}

TEST(PaletteTest, ColoursOutsideTheAreasTakeTheNearestInside) {
  CImage image(30, 1, 24);
  image.SetRect(tagRECT{10, 0, 30, 1});
  // The pixel lies past the area, which ends at 20, and its red occurs nowhere inside; it must
  // share the entry of 15, not of 5.
  image.row(0)[3 * 25] = 200;
  const tagRECT area{0, 0, 20, 1};
  const CImage result = ImgConvertRegionPalette(image, {&area, 1});
  EXPECT_EQ(result.GetPixel(25, 0), result.GetPixel(15, 0));
  EXPECT_NE(result.GetPixel(25, 0), result.GetPixel(5, 0));
}

}  // namespace
}  // namespace tevk
