/*
 * Turns an image into a glyph of bounded size. The size is halved, rounding up, until it fits the
 * glyph's buffer; then rows are sampled and their widths halved. What is still too large after
 * trimming is shrunk once more. An image without ink, before or after these steps, is refused.
 */
#include "engine/sisits/glyph_loader.h"

#include <algorithm>

#include "engine/sisits/glyph_transforms.h"
#include "host/image/image.h"

namespace tevk {
namespace {

struct LoadedSize {
  int stride() const { return (width + 7) / 8; }
  bool fits() const {
    constexpr int kRoom = sizeof(SISITS_GLYPH::bits);
    // The bits must also fit with rows and columns swapped, hence the second product.
    return height < 128 && stride() <= kMostRowBytes && (height <= 64 || stride() < 16) && stride() * height <= kRoom &&
           (height + 7) / 8 * width <= kRoom;
  }

  int height;
  int width;
  int halvings;
};

bool has_ink(const SISITS_GLYPH& glyph) {
  // Looks at the bytes in use only; the rest of the buffer may hold anything.
  return std::any_of(glyph.bits.begin(), glyph.bits.begin() + glyph.size(), [](uint8_t byte) { return byte != 0; });
}

/// Every n-th row, each with every n-th pixel.
void load_rows(const PIXELS& image, const LoadedSize& size, SISITS_GLYPH& glyph) {
  const int bytes = (image.x_size() + 7) / 8;
  // Keeps the real pixels of the last byte: 13 pixels take 2 bytes, the shift is 3, and 0xF8 keeps
  // the first five bits. Without it, padding could be halved into the glyph as ink.
  const auto inside = static_cast<uint8_t>(0xFF << (8 * bytes - image.x_size()));
  const int step = div_round_or_self(image.y_size(), size.height);
  std::array<uint8_t, kMaxImageSide / 8 + 1> row;
  for (int y = 0; y < size.height; ++y) {
    std::copy_n(image.image_data(0, std::min(y * step, image.y_size() - 1)), bytes, row.data());
    row[bytes - 1] &= inside;
    glyph_halve_width(row.data(), bytes, size.halvings);
    std::copy_n(row.data(), size.stride(), &glyph.bits[y * size.stride()]);
  }
}

}  // namespace

bool sisits_glyph_from_pixels(const PIXELS& image, SISITS_GLYPH& glyph) {
  if (image.is_empty()) return false;
  LoadedSize size{image.y_size(), image.x_size(), 0};
  while (!size.fits()) {
    // A side of 1 can't be halved further, so the loop would never end.
    if (size.height == 1 || size.width == 1) return false;
    size = {(size.height + 1) / 2, (size.width + 1) / 2, size.halvings + 1};
  }
  load_rows(image, size, glyph);
  glyph.height = size.height;
  glyph.stride = size.stride();
  // Halved rows count as whole bytes: 75 pixels take 10 bytes and give a width of 80, before
  // trimming.
  glyph.width = size.halvings > 0 ? 8 * glyph.stride : size.width;
  // Counts halvings, it isn't a factor: two of them give 3.
  glyph.scale = 1 + size.halvings;
  glyph.top = glyph.left = 0;
  glyph.pass_flags = {};
  if (!has_ink(glyph)) return false;
  if (size.halvings > 0) glyph_trim(glyph, glyph);
  if (glyph.height >= kMaxGlyphRows || glyph.width >= kMaxGlyphRows) glyph_shrink_to_64(glyph, glyph);
  return !glyph.is_empty();
}

}  // namespace tevk
