#pragma once
// A 1-bit image of a character as the table classifier and the vertical cuts read it: in words of 32 pixels.
#include <bit>
#include <cstdint>
#include <cstring>

#include "host/image/image.h"

namespace tevk {

/// Rows of the text line, counted from the top of the image.
struct GlyphLines {
  int16_t baseline = 0;
  int16_t mean = 0;
  int16_t ascender = 0;
  int16_t descender = 0;
};

/// Looks at the rows of an image, which must outlive it.
struct GlyphSample {
  int width = 0;
  int height = 0;
  int words_per_row = 0;
  GlyphLines lines;
  bool lines_known = false;
  const uint8_t* data = nullptr;

  /// Pixels 32 * i to 32 * i + 31 of row y, the leftmost in the highest bit.
  uint32_t word(int y, int i) const {
    uint32_t word;
    std::memcpy(&word, data + 4 * (y * words_per_row + i), sizeof word);
    return std::endian::native == std::endian::little ? __builtin_bswap32(word) : word;
  }
};

inline GlyphSample glyph_sample_mask(const PIXELS& image, const GlyphLines& lines) {
  return {image.x_size(),        image.y_size(), image.bytes_per_line() / 4, lines, lines.baseline != lines.mean,
          image.image_data(0, 0)};
}

}  // namespace tevk
