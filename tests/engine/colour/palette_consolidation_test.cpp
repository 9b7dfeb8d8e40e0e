/*
 * Checks how colours are measured against each other and how an image or a palette is brought down
 * to fewer of them. The distance tests fix exact numbers, on which the merging of near colours
 * rests. The consolidation tests then feed striped or speckled images and a sparse palette, and
 * follow both results: the new palette and the indices that point into it.
 */
#include "engine/colour/palette_consolidation.h"

#include <gtest/gtest.h>

#include <initializer_list>

#include "engine/colour/colour_modes.h"

namespace tevk {
namespace {

/// An image with a stripe of each colour, so many rows high.
struct Stripe {
  RGB8 colour;
  int rows;
};
CImage striped(std::initializer_list<Stripe> stripes) {
  int height = 0;
  for (const Stripe& stripe : stripes) height += stripe.rows;
  CImage image(10, height, 24);
  // Pixels are written in one run over all rows, which needs rows of exactly 30 bytes without
  // padding.
  uint8_t* pixel = image.data().data();
  for (const Stripe& stripe : stripes) {
    for (int i = 0; i < 10 * stripe.rows; ++i) {
      *pixel++ = stripe.colour.red;
      *pixel++ = stripe.colour.green;
      *pixel++ = stripe.colour.blue;
    }
  }
  return image;
}

TEST(ColourDistance, FollowsTheEye) {
  // The plain distance is a weighted sum of squares. For greys 100 and 140 the mean red is 120, so
  // it is (632 * 1600 >> 8) + 4 * 1600 + (647 * 1600 >> 8) = 3950 + 6400 + 4043 = 14393. With hue,
  // two blacks count as equal and two shades of one hue as a third of that, while black against
  // white keeps its full distance.
  const struct {
    RGB8 a;
    RGB8 b;
    int plain;
    int with_hue;
  } cases[] = {
      {{0, 0, 0}, {255, 255, 255}, 584970, 584970},         {{20, 20, 20}, {45, 45, 45}, 5622, 0},  // blacks
      {{100, 100, 100}, {140, 140, 140}, 14393, 14393 / 3},                                         // greys
      {{200, 60, 60}, {240, 100, 100}, 14393, 14393 / 3},                                           // two reds
      {{120, 120, 120}, {120, 120, 180}, 81885, 81885},                                             // blue against grey
  };
  for (const auto& c : cases) {
    EXPECT_EQ(colour_distance(c.a, c.b), c.plain) << c.a.word();
    EXPECT_EQ(hue_aware_distance(c.a, c.b), c.with_hue) << c.a.word();
  }
}

TEST(ColourDistance, PaleTintsArentGrey) {
  // The limit of 35 isn't the whole rule: {59, 0, 20} spreads over 59 and passes as it is dark,
  // {201, 225, 225} spreads over 24 and fails as it is pale. Of the middle tones, a spread of 30
  // passes and 40 fails.
  EXPECT_TRUE(is_neutral_colour({250, 250, 250}, 35));
  EXPECT_TRUE(is_neutral_colour({59, 0, 20}, 35)) << "nearly black";
  EXPECT_FALSE(is_neutral_colour({201, 225, 225}, 35)) << "pale blue-green";
  EXPECT_TRUE(is_neutral_colour({150, 180, 178}, 35));
  EXPECT_FALSE(is_neutral_colour({150, 180, 140}, 35));
}

TEST(PaletteConsolidation, OfAnImageKeepsWhatLiesFarApart) {
  const RGB8 red{200, 20, 20}, blue{20, 20, 200}, dark_red{188, 20, 20}, paper{240, 240, 240};
  const struct {
    CImage image;
    int count;
  } cases[] = {{striped({{red, 9}}), 1},
               {striped({{red, 9}, {blue, 5}}), 2},
               {striped({{paper, 40}, {red, 5}, {dark_red, 4}, {blue, 3}}), 3}};
  for (const auto& c : cases) {
    CImage image = c.image;
    PIXELS result;
    RgbPalette palette;
    const ConsolidatedColours found = color_cons_image(PIXELS(&image), 1, result, palette, 256);
    ASSERT_EQ(found.count, c.count);
    const int first = *result.image_data(0, 0);
    // An exact match can be asked for because the top stripe is never one of the two reds that
    // merge.
    EXPECT_EQ(palette[first].word(), rgb_of(image.GetPixel(0, 0)).word());
    uint32_t pixels = 0;
    for (int i = 0; i < found.count; ++i) pixels += found.pixels[i];
    // Merged colours must hand on their pixel counts, so the sum stays that of the image.
    EXPECT_EQ(pixels, static_cast<uint32_t>(image.x_size() * image.y_size()));
  }
}

TEST(PaletteConsolidation, OfAPaletteNumbersAnewWhatIsUsed) {
  RgbPalette palette;
  palette[3] = {20, 12, 14};
  palette[7] = {200, 100, 100};
  palette[9] = {250, 246, 244};
  objcolor colours[3]{};
  // The indices come out as 3, 7 and 9, the entries that were filled above.
  for (int i = 0; i < 3; ++i) colours[i].weight = 10, colours[i].palette_index = 3 + 2 * i + (i > 0 ? 2 : 0);
  ASSERT_EQ(color_cons_palette(colours, palette, 256), 3);
  for (uint32_t i = 0; i < 3; ++i) EXPECT_EQ(colours[i].palette_index, i);
  // Besides being renumbered, the near-black and near-white entries are snapped to pure black and
  // white.
  EXPECT_EQ(palette[0].word(), kBlack);
  EXPECT_EQ(palette[1].word(), make_colour(200, 100, 100));
  EXPECT_EQ(palette[2].word(), kWhite);
}

TEST(ColourModes, ShadesGatherRoundTheirCentres) {
  CImage image(256, 40, 8);
  RgbPalette greys;
  for (int i = 0; i < 256; ++i) greys[i] = rgb_of(make_colour(i, i, i));
  for (int y = 0; y < 40; ++y) {
    // The shades run evenly over 228 to 232 and 28 to 32, so their means are exactly 230 and 30.
    for (int x = 0; x < 256; ++x) image.row(y)[x] = static_cast<uint8_t>((x < 200 ? 228 : 28) + (x + y) % 5);
  }
  unite_colour_modes(image, greys, 0.2f, 256);
  // The new entries go from dark to light, though the light shade comes first and covers more of
  // the image.
  EXPECT_EQ(image.row(0)[0], 1);
  EXPECT_EQ(image.row(7)[255], 0);
  EXPECT_EQ(greys[0].word(), make_colour(30, 30, 30));
  EXPECT_EQ(greys[1].word(), make_colour(230, 230, 230));
}

}  // namespace
}  // namespace tevk
