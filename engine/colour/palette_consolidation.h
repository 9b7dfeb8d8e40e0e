#pragma once
// What programs ask for: images and palettes in which colours that lie close together are one.
#include <array>
#include <cstdint>
#include <span>

#include "engine/colour/colour_distance.h"
#include "host/image/image.h"

namespace tevk {

/// A colour as hosts list them.
struct objcolor {
  uint32_t reserved[3];
  uint32_t weight;  // pixels that have it
  uint32_t reserved_4;
  uint32_t palette_index;
};
static_assert(sizeof(objcolor) == 24);

struct ConsolidatedColours {
  int count = 0;
  std::array<uint32_t, 256> pixels{};  // of each palette entry
};
/// Writes the source with fewer colours to `result`, which gets 8 bits a pixel, and their palette. Mode 1 unites most
/// colours, mode 2 fewer, any other only those nearer to each other than the main colours are.
ConsolidatedColours color_cons_image(const PIXELS& source, int mode, PIXELS& result, RgbPalette& palette,
                                     int merge_limit);
/// Gives each colour the entry that its own became.
void remap_record_colours(std::span<objcolor> colours, const std::array<uint8_t, 256>& entries);
/// Gives each colour the palette entry that stands for it now; answers how many entries are left.
int color_cons_palette(std::span<objcolor> colours, RgbPalette& palette, int merge_limit);

}  // namespace tevk
