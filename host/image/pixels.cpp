/*
 * Points a view at an image or at raw memory, merges ink into it and copies a view into an image
 * of its own. Both forms of assign reset the view first, so the image pointer and the ownership
 * have to be stored after the call that would wipe them. Pixels are borrowed unless allocate made
 * them.
 */
#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "host/image/bit_rows.h"
#include "host/image/image.h"

namespace tevk {

void PIXELS::assign(CImage* image) {
  *this = PIXELS();
  if (!image || image->is_empty()) return;
  assign(image->data().data(), image->x_size(), image->y_size(), image->bytes_per_line(), image->bits_per_pixel(),
         image->x_resolution(), image->y_resolution());
  image_ = image;
}

void PIXELS::assign(uint8_t* data, int width, int height, int bytes_per_line, int bits_per_pixel, int x_resolution,
                    int y_resolution) {
  *this = PIXELS();
  data_ = data;
  width_ = width;
  height_ = height;
  bytes_per_line_ = bytes_per_line;
  bits_per_pixel_ = bits_per_pixel;
  // A resolution of 0 or less leaves the one that a fresh view starts with.
  if (x_resolution > 0) x_resolution_ = x_resolution;
  if (y_resolution > 0) y_resolution_ = y_resolution;
}

void PIXELS::allocate(int width, int height, int bits_per_pixel, int x_resolution, int y_resolution) {
  auto image = std::make_shared<CImage>(width, height, bits_per_pixel, x_resolution, y_resolution);
  assign(image.get());
  owned_ = std::move(image);
}

void PIXELS::paste_in(const PIXELS& source, int x, int y) const {
  if (bits_per_pixel_ != 1 || source.bits_per_pixel_ > 8) throw std::invalid_argument("only ink can be pasted");
  // Clips to both images. With x = -3, left is 0 and the source is read from its pixel 3 on, as
  // left - x says.
  const int left = std::max(x, 0);
  const int right = std::min(x + source.width_, width_);
  const int bottom = std::min(y + source.height_, height_);
  if (left >= right) return;
  for (int line = std::max(y, 0); line < bottom; ++line) {
    uint8_t* target = image_data(0, line);
    const uint8_t* from = source.image_data(0, line - y);
    if (source.bits_per_pixel_ == 1) {
      merge_rows(target, left, from, left - x, right - left,
                 [](uint8_t& byte, uint8_t bits, uint8_t mask) { byte |= bits & mask; });
    } else {
      for (int at = left; at < right; ++at) {
        // Any value but 0 is ink. Pixel 10 is bit 0x20 of byte 1, as the highest bit lies
        // leftmost.
        if (from[at - x] != 0) target[at / 8] |= 0x80 >> (at % 8);
      }
    }
  }
}

CImage copy_of(const PIXELS& pixels) {
  CImage image(pixels.x_size(), pixels.y_size(), pixels.bits_per_pixel(), pixels.x_resolution(), pixels.y_resolution());
  // Rows may be padded differently on the two sides, so only the length that both have is copied.
  const int length = std::min(image.bytes_per_line(), pixels.bytes_per_line());
  for (int y = 0; y < image.y_size(); ++y) std::memcpy(image.row(y), pixels.image_data(0, y), length);
  if (pixels.get_cimage() && pixels.get_cimage()->IsPalette()) image.SetPalette(*pixels.get_cimage()->palette());
  return image;
}

}  // namespace tevk
