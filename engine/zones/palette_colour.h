#pragma once
#include "host/image/image.h"
#include "host/page/colour_word.h"

namespace tevk {

/// The colour behind the colour number of a region; a grey when there is no palette.
constexpr Colour palette_colour(const Palette* palette, int index) {
  if (index < 0 || index > 255) return kUndefinedColour;
  if (!palette) return make_colour(index, index, index);
  return make_colour((*palette)[3 * index], (*palette)[3 * index + 1], (*palette)[3 * index + 2]);
}

}  // namespace tevk
