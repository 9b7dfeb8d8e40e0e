#pragma once
#include <span>
#include <string>
#include <string_view>

#include "engine/colour/palette_merge.h"
#include "host/base/parameter.h"
#include "host/image/image.h"

namespace tevk {

struct ShownBox {
  I2BOX box;
  int pen;
};
/// For developers: shows an image, with boxes on it.
void show_image(const CImage& image, std::string_view caption, std::span<const ShownBox> boxes = {});
/// For developers, when they ask for it: saves an image as a step of the work.
void save_step(const INT_THRESHOLD& is_wanted, const CImage& image, const std::string& name);

/// An image of its own with what a view shows, in the palette's colours.
CImage attach_pixels_view(const PIXELS& indexed, const RgbPalette& palette);
/// For developers, when they ask for it: saves an indexed image in its colours, and shows it.
void show_palette_image(const PIXELS& indexed, const RgbPalette& palette, const std::string& name);
/// The same for the negative of bytes that lie row after row: it is only saved.
void save_inverted_buffer(const INT_THRESHOLD& is_wanted, std::span<const uint8_t> bytes, int width,
                          const RgbPalette& palette, const std::string& name);

/// For developers, when `cpparse_savepalettaimage` asks for it: how many pixels each colour has. Answers which has
/// most, or -1 when nothing was written.
int dump_color_cons_histogram(const MERGED_PALETTE& palette);
/// The same for how far the colours lie apart, their pixels, and what became of the first entries.
bool dump_color_cons_tables(const MERGED_PALETTE& palette);

}  // namespace tevk
