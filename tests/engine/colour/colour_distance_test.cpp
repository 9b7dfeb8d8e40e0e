/*
 * Checks colour matching on small hand-made values, several of them one step on either side of a
 * limit. The palette search and the two closeness tests share one palette, while the family,
 * strongest-channel and grey-snapping rules get inputs of their own. The channel array is changed
 * in place, so its second call starts from what the first one left.
 */
#include "engine/colour/colour_distance.h"

#include <gtest/gtest.h>

#include "engine/colour/colour_modes.h"

namespace tevk {
namespace {

TEST(ColourDistance, FindsTheEntryThatLooksMostLikeAColour) {
  RgbPalette palette{};  // black
  palette[7] = palette[9] = {200, 30, 30};
  palette[8] = {190, 40, 40};
  // Entries 7 and 9 are equal, 5 steps of red away; the lower index wins the tie.
  EXPECT_EQ(nearest_palette_entry({205, 30, 30}, palette).entry, 7);
  // No entry is near enough here, so there is no index, and the distance is the fixed 1 << 18, or
  // 262144.
  const PaletteMatch none = nearest_palette_entry({180, 255, 255}, palette);
  EXPECT_EQ(none.entry, std::nullopt);
  EXPECT_EQ(none.distance, 1 << 18);
  for (const auto is_close : {rgb_entries_close, luv_entries_close}) {
    EXPECT_TRUE(is_close(palette, 7, 8));
    EXPECT_FALSE(is_close(palette, 7, 0));
  }
}

TEST(ColourDistance, TellsWhichColoursBelongTogether) {
  const struct {
    RGB8 a, b;
    bool is_family;
  } cases[] = {
      {{90, 100, 120}, {200, 200, 190}, true},  // greys
      {{120, 20, 30}, {220, 90, 80}, true},     // reds
      {{120, 20, 30}, {220, 160, 80}, false},   // and orange
      {{20, 30, 120}, {120, 30, 20}, false},
  };
  for (const auto& [a, b, is_family] : cases) EXPECT_EQ(same_colour_family(a, b), is_family) << int{a.red};
  std::array<int, 3> channels{40, 90, 90};
  // Of two equal channels the first goes: index 1 becomes -1, then index 2 gets the default 0.
  EXPECT_EQ(clear_strongest_channel(channels, -1), 1);
  EXPECT_EQ(clear_strongest_channel(channels), 2);
  EXPECT_EQ(channels, (std::array{40, -1, 0}));
}

TEST(ColourDistance, GreysNearBlackAndWhiteBecomeThat) {
  const struct {
    RGB8 colour;
    bool strict;
    Colour becomes;
  } cases[] = {
      {{14, 20, 20}, false, kBlack},
      {{15, 20, 20}, false, make_colour(15, 20, 20)},
      {{241, 235, 235}, false, kWhite},
      {{241, 235, 235}, true, make_colour(241, 235, 235)},
      {{250, 240, 250}, false, make_colour(250, 240, 250)},
  };
  for (const auto& [colour, strict, becomes] : cases) {
    EXPECT_EQ(snap_grey_extreme(colour, strict).word(), becomes) << int{colour.red};
  }
}

}  // namespace
}  // namespace tevk
