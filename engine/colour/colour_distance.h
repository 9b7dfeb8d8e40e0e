#pragma once
// How far colours lie apart, as people see them.
#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdlib>
#include <optional>

#include "host/image/image.h"
#include "host/page/colour_word.h"

namespace tevk {

struct RGB8 {
  uint8_t red = 0;
  uint8_t green = 0;
  uint8_t blue = 0;
  uint8_t reserved = 0;

  constexpr Colour word() const { return make_colour(red, green, blue); }
  constexpr bool operator==(const RGB8& b) const { return word() == b.word(); }
};
using RgbPalette = std::array<RGB8, 256>;

constexpr RGB8 rgb_of(Colour colour) {
  return {static_cast<uint8_t>(colour), static_cast<uint8_t>(colour >> 8), static_cast<uint8_t>(colour >> 16)};
}
/// The colours of an 8-bit image; greys when it has no palette.
RgbPalette rgb_palette(const CImage& indexed);
Palette plain_palette(const RgbPalette& colours);

/// The sum of squared differences, each weighed by what the eye makes of it; black and white lie 585,000 apart.
constexpr int redmean_distance(int mean_red, int red, int green, int blue) {
  return ((mean_red + 512) * red * red >> 8) + ((767 - mean_red) * blue * blue >> 8) + 4 * green * green;
}
constexpr int redmean_distance(RGB8 a, RGB8 b) {
  return redmean_distance((a.red + b.red) / 2, a.red - b.red, a.green - b.green, a.blue - b.blue);
}
/// The same, with blue counting threefold between a grey and a colour.
int colour_distance(RGB8 a, RGB8 b);
/// Nearness of hues counts: two dark greys lie at one place, and shades of one colour near each other.
int hue_aware_distance(RGB8 a, RGB8 b);

/// Grey to the eye; `tolerance` is what the channels may differ by.
bool is_neutral_colour(RGB8 colour, int tolerance);

/// Largest difference between two channels of a colour.
constexpr int colour_chroma(RGB8 c) { return std::max({c.red, c.green, c.blue}) - std::min({c.red, c.green, c.blue}); }
/// Largest difference between two colours in one channel.
constexpr int max_channel_difference(RGB8 a, RGB8 b) {
  return std::max({std::abs(a.red - b.red), std::abs(a.green - b.green), std::abs(a.blue - b.blue)});
}
constexpr int rgb_sq_distance(RGB8 a, RGB8 b) {
  const int red = a.red - b.red, green = a.green - b.green, blue = a.blue - b.blue;
  return red * red + green * green + blue * blue;
}

/// Takes the strongest of three channels out, or marks it; answers which it was, the first of equal ones.
template <class Channel>
constexpr int clear_strongest_channel(std::array<Channel, 3>& channels, Channel mark = 0) {
  const auto strongest = std::ranges::max_element(channels);
  *strongest = mark;
  return static_cast<int>(strongest - channels.begin());
}

/// How far red lies above green, red above blue, and green above blue: 0 where they are nearly the same, 2 when far;
/// below 0 the other way round.
std::array<int, 3> channel_pattern(RGB8 colour);
/// Both are greyish, or their channels lie in one pattern.
bool same_colour_family(RGB8 a, RGB8 b);

/// Two entries of a palette that may pass for one.
constexpr int kCloseEntries = 3000;
constexpr bool rgb_entries_close(const RgbPalette& palette, int i, int j) {
  return rgb_sq_distance(palette[i], palette[j]) < kCloseEntries;
}

struct PaletteMatch {
  std::optional<int> entry;  // none when all lie far away
  int distance;              // `colour_distance`
};
/// The entry that looks most like a colour, the first of several.
PaletteMatch nearest_palette_entry(RGB8 colour, const RgbPalette& palette);

bool is_near_white_grey(RGB8 colour, bool strict = false);
/// What is nearly black becomes black, and what is nearly white becomes white; with `strict` it must lie nearer.
RGB8 snap_grey_extreme(RGB8 colour, bool strict = false);

}  // namespace tevk
