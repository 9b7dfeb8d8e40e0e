#pragma once
// The colours of outlines and regions, which know them by their numbers in the palette of the page.
#include "host/image/image.h"
#include "host/page/colour_word.h"

namespace tevk {

constexpr int kNoColour = 256;

/// The colour behind a number; a grey when there is no palette.
constexpr Colour palette_colour(const Palette* palette, int number) {
  if (number < 0 || number >= kNoColour) return kUndefinedColour;
  if (!palette) return make_colour(number, number, number);
  return make_colour((*palette)[3 * number], (*palette)[3 * number + 1], (*palette)[3 * number + 2]);
}

}  // namespace tevk
