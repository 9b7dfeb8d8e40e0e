/*
 * Measures how far apart two colours look, starting from the weighted sum of squares in
 * redmean_distance and then raising or lowering it by the kind of colour. is_neutral_colour tells
 * greys from colours, with a detour through hue and lightness for pale tints, and both distance
 * functions build on it. channel_pair and channel_pattern sort colours by the gaps between their
 * channels. Distances are squares, so limits for them grow with the square of a channel's
 * difference.
 */
#include "engine/colour/colour_distance.h"

namespace tevk {
namespace {

/// Hue, lightness and saturation, each from 0 to 252: a sixth of the circle of hues is 42.
struct HueLightness {
  int hue = 0;
  int lightness = 0;
  int saturation = 0;
};

// (200, 100, 100) gives lightness 148, saturation 120 and hue 0. Pure green has hue 84 and pure
// blue 168. Greys leave early with hue and saturation 0, which also keeps the divisions by span
// from meeting a 0.
HueLightness rgb_to_hls252(RGB8 c) {
  constexpr int kScale = 252, kSixth = 42, kRange = 255;
  const int high = std::max({c.red, c.green, c.blue}), low = std::min({c.red, c.green, c.blue});
  const int sum = high + low, span = high - low;
  HueLightness found{.lightness = (sum * kScale + kRange) / (2 * kRange)};
  if (span == 0) return found;
  // The largest span that this lightness allows, so full colours reach 252 in the dark half as in
  // the light one.
  const int room = found.lightness <= kScale / 2 ? sum : 2 * kRange - sum;
  found.saturation = (span * kScale + room / 2) / room;
  const auto away = [&](int channel) { return ((high - channel) * kSixth + span / 2) / span; };
  const int red = away(c.red), green = away(c.green), blue = away(c.blue);
  if (c.red == high) {
    found.hue = blue - green;
  } else if (c.green == high) {
    found.hue = red - blue + 2 * kSixth;
  } else {
    found.hue = green - red + 4 * kSixth;
  }
  if (found.hue < 0) found.hue += kScale;
  if (found.hue > kScale) found.hue -= kScale;
  return found;
}

/// Light colours look coloured sooner than their channels tell.
bool is_light_tint(RGB8 c) {
  const auto [hue, lightness, saturation] = rgb_to_hls252(c);
  if (hue >= 91 && hue <= 129 && c.red + 9 < c.green && c.red + 9 < c.blue && saturation >= 71 && saturation <= 109) {
    return true;
  }
  // The caller asks only when each channel is above 200, so lightness is at least 199. A hue close
  // to that lies between blue at 168 and red at 252; a pure grey has hue 0 and fails every test.
  const int apart = std::abs(hue - lightness);
  if (c.green <= c.red - 5 && c.green < 235 && apart < 30 && lightness - 2 * apart > saturation) return true;
  return apart <= 10;
}

/// Which two channels are nearly the same while the third stands apart.
enum class ChannelPair { none, red_blue, red_green, green_blue };

constexpr int kAlike = 20, kApart = 41;  // channels of a colour

ChannelPair channel_pair(RGB8 c) {
  const int red_green = std::abs(c.red - c.green), red_blue = std::abs(c.red - c.blue);
  const int green_blue = std::abs(c.green - c.blue);
  // Two gaps below 20 leave the third at 38 or less, short of 41, so at most one of these tests
  // holds and their order is free.
  if (red_blue < kAlike && std::max(red_green, green_blue) >= kApart) return ChannelPair::red_blue;
  if (red_green < kAlike && std::max(red_blue, green_blue) >= kApart) return ChannelPair::red_green;
  if (green_blue < kAlike && std::max(red_green, red_blue) >= kApart) return ChannelPair::green_blue;
  return ChannelPair::none;
}

int max_channel(RGB8 c) { return std::max({c.red, c.green, c.blue}); }

}  // namespace

RgbPalette rgb_palette(const CImage& indexed) {
  RgbPalette colours;
  for (int i = 0; i < 256; ++i) {
    const uint8_t* entry = indexed.IsPalette() ? indexed.GetPaletteAddress() + 3 * i : nullptr;
    const auto grey = static_cast<uint8_t>(i);
    colours[i] = entry ? RGB8{entry[0], entry[1], entry[2]} : RGB8{grey, grey, grey};
  }
  return colours;
}

Palette plain_palette(const RgbPalette& colours) {
  Palette palette;
  for (std::size_t i = 0; i < colours.size(); ++i) {
    palette[3 * i] = colours[i].red;
    palette[3 * i + 1] = colours[i].green;
    palette[3 * i + 2] = colours[i].blue;
  }
  return palette;
}

bool is_neutral_colour(RGB8 c, int tolerance) {
  constexpr int kDark = 60, kLight = 200;
  if (max_channel(c) < kDark) return true;
  // Must come before the channels are compared: a pale tint has small gaps and would pass for grey
  // there.
  if (std::min({c.red, c.green, c.blue}) > kLight && is_light_tint(c)) return false;
  const int red_green = std::abs(c.red - c.green), red_blue = std::abs(c.red - c.blue);
  const int green_blue = std::abs(c.green - c.blue);
  if (std::max({red_green, red_blue, green_blue}) < tolerance) return true;
  // Or two channels lie closer together, and the third near their mean.
  const int closer = tolerance - 5;
  const auto is_near = [&](int a, int b, int third) { return std::abs((a + b) / 2 - third) < tolerance; };
  // With a tolerance of 35, (120, 100, 140) has a gap of 40 and failed above, but red is 20 from
  // both others and the mean 110 is 30 from blue, so it is neutral.
  return (red_green < closer && red_blue < closer && is_near(c.red, c.green, c.blue)) ||
         (red_blue < closer && green_blue < closer && is_near(c.red, c.blue, c.green)) ||
         (red_green < closer && green_blue < closer && is_near(c.green, c.blue, c.red));
}

int colour_distance(RGB8 a, RGB8 b) {
  constexpr int kTolerance = 35;
  // Blue is tripled before squaring, so it weighs nine times as much in the sum.
  const int blue_counts = is_neutral_colour(a, kTolerance) != is_neutral_colour(b, kTolerance) ? 3 : 1;
  return redmean_distance((a.red + b.red) / 2, a.red - b.red, a.green - b.green, blue_counts * (a.blue - b.blue));
}

int hue_aware_distance(RGB8 a, RGB8 b) {
  constexpr int kTolerance = 25, kDarkest = 60, kLight = 200, kGrey = 20, kClear = 25;
  const int peak_a = std::max(max_channel(a), kDarkest), peak_b = std::max(max_channel(b), kDarkest);
  bool are_alike = false;
  if (is_neutral_colour(a, kTolerance) && is_neutral_colour(b, kTolerance) && std::max(peak_a, peak_b) <= kLight) {
    if (std::abs(peak_a - peak_b) <= 30) return 0;
    are_alike = true;
  }
  if (peak_a == kDarkest && peak_b == kDarkest) return 0;
  const ChannelPair pair_a = channel_pair(a), pair_b = channel_pair(b);
  // A pair in the first colour overrules what the greys decided: only the same pair in the second
  // makes them alike.
  if (pair_a != ChannelPair::none) are_alike = pair_a == pair_b;
  const int plain = redmean_distance(a, b);
  if (are_alike) return plain / 3;

  const int red = std::abs(a.red - b.red), green = std::abs(a.green - b.green), blue = std::abs(a.blue - b.blue);
  if (colour_chroma(a) >= kGrey && colour_chroma(b) >= kGrey) {
    if (pair_a != ChannelPair::none || pair_b != ChannelPair::none) return plain;
    if ((red >= kClear) + (green >= kClear) + (blue >= kClear) >= 2) return plain;
  }
  // One channel makes the difference: it counts threefold.
  const int mean_red = (a.red + b.red) / 2;
  // (100, 100, 100) and (130, 100, 100) lie 19838 apart instead of 2204, since the 30 is tripled
  // before squaring.
  if (red > green && red > blue) return redmean_distance(mean_red, 3 * red, green, blue);
  if (green > red && green > blue) return redmean_distance(mean_red, red, 3 * green, blue);
  if (blue > red && blue > green) return redmean_distance(mean_red, red, green, 3 * blue);
  return plain;
}

std::array<int, 3> channel_pattern(RGB8 c) {
  const auto step = [](int above) {
    const int size = (std::abs(above) >= kAlike) + (std::abs(above) >= kApart);
    return above < 0 ? -size : size;
  };
  return {step(c.red - c.green), step(c.red - c.blue), step(c.green - c.blue)};
}

bool same_colour_family(RGB8 a, RGB8 b) {
  return std::max(colour_chroma(a), colour_chroma(b)) < kApart || channel_pattern(a) == channel_pattern(b);
}

PaletteMatch nearest_palette_entry(RGB8 colour, const RgbPalette& palette) {
  // A match must lie below 262144; otherwise the entry stays empty and the distance keeps this
  // limit.
  PaletteMatch nearest{{}, 1 << 18};
  for (int i = 0; i < std::ssize(palette); ++i) {
    const int distance = colour_distance(colour, palette[i]);
    if (distance < nearest.distance) nearest = {i, distance};
  }
  return nearest;
}

bool is_near_white_grey(RGB8 colour, bool strict) {
  return max_channel(colour) > (strict ? 244 : 240) && colour_chroma(colour) < (strict ? 7 : 10);
}

RGB8 snap_grey_extreme(RGB8 colour, bool strict) {
  if (is_near_white_grey(colour, strict)) return rgb_of(kWhite);
  // The complement turns nearly black into nearly white, so one test serves both ends: (8, 5, 3)
  // becomes (247, 250, 252).
  const bool is_near_black = is_near_white_grey(rgb_of(~colour.word()), strict);
  return is_near_black ? rgb_of(kBlack) : colour;
}

}  // namespace tevk
