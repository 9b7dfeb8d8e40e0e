/*
 * Converts images between 1-bit ink, 8-bit grey or palette, and 24-bit colour, keeping size and
 * resolution. Conversions from 8 bits go through a table of 256 entries, and the 1-bit ones handle
 * many pixels at a time, with the rest of each row done separately. Ink is a set bit and stands
 * for the dark side of a threshold.
 */
#include "host/image/depth.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <stdexcept>

#include "host/base/lanes.h"
#include "host/image/bit_rows.h"

namespace tevk {
namespace {

// While the weights add up to 256, a pixel with three equal shares keeps its value; fractions are
// cut off.
constexpr uint8_t grey_of(const uint8_t* rgb) {
  return static_cast<uint8_t>((rgb[0] * kRedWeight + rgb[1] * kGreenWeight + rgb[2] * kBlueWeight) / 256);
}

CImage unwritten_like(const CImage& image, int bits_per_pixel) {
  return CImage::unwritten(image.x_size(), image.y_size(), bits_per_pixel, image.x_resolution(), image.y_resolution());
}

/// Replaces every value of an 8-bit image by one or three others.
template <int kBytes>
CImage looked_up(const CImage& image, const std::array<std::array<uint8_t, kBytes>, 256>& table) {
  CImage result = unwritten_like(image, 8 * kBytes);
  // Runs through the pixels without regard to rows, so it relies on rows of 8 and 24 bits lying
  // without padding.
  const std::span<const uint8_t> from = image.data();
  uint8_t* to = result.data().data();
  for (uint8_t value : from) {
    for (uint8_t byte : table[value]) *to++ = byte;
  }
  return result;
}

/// False when some of the pixels aren't grey.
#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
bool take_grey(const uint8_t* rgb, std::span<uint8_t> grey) {
  uint8_t colour = 0;
  for (uint8_t& to : grey) {
    to = rgb[0];
    // Any differing bit between neighbouring shares sticks: 100, 100, 101 leaves a 1. Judging only
    // after the loop keeps it free of branches; on false the grey values are of no use.
    colour |= (rgb[0] ^ rgb[1]) | (rgb[1] ^ rgb[2]);
    rgb += 3;
  }
  return colour == 0;
}

}  // namespace

CImage to_grey(const CImage& image) {
  if (image.bits_per_pixel() == 1) return ImgConvert1to8LUT(image, 255, 0);
  // Has to come before the plain 8-bit case, or places in the palette would pass for grey values.
  if (const uint8_t* colours = image.GetPaletteAddress()) {
    std::array<std::array<uint8_t, 1>, 256> table;
    for (auto& [grey] : table) grey = grey_of(colours), colours += 3;
    return looked_up<1>(image, table);
  }
  if (image.bits_per_pixel() == 8) return image;
  CImage grey = unwritten_like(image, 8);
  const uint8_t* from = image.data().data();
  for (uint8_t& to : grey.data()) to = grey_of(from), from += 3;
  return grey;
}

std::optional<CImage> without_needless_colours(const CImage& image) {
  CImage grey = unwritten_like(image, 8);
  for (int y = 0; y < image.y_size(); ++y) {
    // Reads three bytes a pixel, so the image must have 24 bits. The first row with a coloured
    // pixel ends the search.
    if (!take_grey(image.row(y), {grey.row(y), static_cast<std::size_t>(grey.x_size())})) return {};
  }
  return grey;
}

CImage to_colour(const CImage& image) {
  if (image.bits_per_pixel() == 24) return image;
  if (image.bits_per_pixel() == 1) return to_colour(to_grey(image));
  const uint8_t* colours = image.GetPaletteAddress();
  std::array<std::array<uint8_t, 3>, 256> table;
  for (int i = 0; i < 256; ++i) {
    const auto grey = static_cast<uint8_t>(i);
    table[i] =
        colours ? std::array{colours[3 * i], colours[3 * i + 1], colours[3 * i + 2]} : std::array{grey, grey, grey};
  }
  return looked_up<3>(image, table);
}

CImage ImageCutThreshold(const CImage& grey, uint8_t threshold) {
  if (grey.bits_per_pixel() == 1) return grey;
  if (grey.bits_per_pixel() != 8) throw std::invalid_argument("only grey can be cut at a threshold");
  CImage ink(grey.x_size(), grey.y_size(), 1, grey.x_resolution(), grey.y_resolution());
  const ByteLanes limits = ByteLanes{} + threshold;
  for (int y = 0; y < grey.y_size(); ++y) {
    const uint8_t* from = grey.row(y);
    uint8_t* to = ink.row(y);
    int left = grey.x_size();
    for (; left >= kByteLaneCount; left -= kByteLaneCount, from += kByteLaneCount, to += 2) {
      // Only values below the threshold become ink, so 0 gives none at all. Each round makes two
      // bytes of 16 pixels; at a width of 37 two rounds leave 5 pixels for write_row().
      const std::array bits = bits_of(static_cast<ByteLanes>(load_lanes(from) < limits));
      std::memcpy(to, bits.data(), bits.size());
    }
    write_row(to, left, [&](int x) { return from[x] < threshold; });
  }
  return ink;
}

CImage ImgConvert1to8LUT(const CImage& image, uint8_t paper, uint8_t ink) {
  if (image.bits_per_pixel() != 1) throw std::invalid_argument("not a 1-bit image");
  CImage result = unwritten_like(image, 8);
  constexpr uint64_t kEach = 0x0101010101010101, kHighBits = 0x80 * kEach;
  constexpr uint64_t kPixelOfByte = 0x0102040810204080;  // the first pixel, in the highest bit, goes to the first byte
  const uint64_t papers = paper * kEach, difference = (paper ^ ink) * kEach;
  for (int y = 0; y < image.y_size(); ++y) {
    const uint8_t* from = image.row(y);
    uint8_t* to = result.row(y);
    const auto next_eight = [&] {
      // Each of the eight bytes keeps one pixel's bit. Adding 0x7F lifts any set bit into the
      // byte's highest one and can't carry into the next byte. With paper 255 and ink 0, 0xA0
      // becomes 0, 255, 0 and then five times 255.
      const uint64_t inked = ((*from++ * kEach & kPixelOfByte) + (kHighBits - kEach)) & kHighBits;
      return papers ^ ((inked >> 7) * 255 & difference);
    };
    int left = image.x_size();
    for (; left >= 8; left -= 8, to += 8) {
      const uint64_t pixels = next_eight();
      std::memcpy(to, &pixels, 8);
    }
    // Without this a byte behind the row's pixels would be read. Below, only `left` bytes are
    // copied, so that nothing is written past the row's end.
    if (left == 0) continue;
    const uint64_t pixels = next_eight();
    std::memcpy(to, &pixels, left);
  }
  return result;
}

}  // namespace tevk
