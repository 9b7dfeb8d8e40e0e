#pragma once
// Colours of zones, lines, frames and letters: red in the low byte, then green, then blue.
#include <cstdint>

namespace tevk {

using Colour = uint32_t;

constexpr Colour kUndefinedColour = 0x1000000;
/// A zone that reads light on dark though no colours were kept.
constexpr Colour kInvertedColour = 0x2000000;
constexpr Colour kDefaultColour = 0x80000000;
constexpr Colour kBlack = 0;
constexpr Colour kWhite = 0xFFFFFF;

constexpr Colour make_colour(int red, int green, int blue) {
  return static_cast<Colour>(red) | static_cast<Colour>(green) << 8 | static_cast<Colour>(blue) << 16;
}
/// Whether the word holds red, green and blue, and no mark.
constexpr bool is_defined(Colour colour) { return colour < kUndefinedColour; }

}  // namespace tevk
