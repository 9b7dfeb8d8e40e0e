#include "host/image/rotate.h"

#include <leptonica/allheaders.h>

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <new>
#include <utility>

#include "host/image/leptonica.h"

namespace tevk {
namespace {

/// Where the first pixel of a turned image comes from, and how far from it the next ones to the right and below.
struct Source {
  const uint8_t* first;
  std::ptrdiff_t right, down;
};

Source source_of(const CImage& image, int quarter_turns) {
  const std::ptrdiff_t pixel = image.bits_per_pixel() / 8, row = image.bytes_per_line();
  const uint8_t* const last_row = image.row(image.y_size() - 1);
  const std::ptrdiff_t last_pixel = pixel * (image.x_size() - 1);
  switch (quarter_turns) {
    case 1:
      return {last_row, -row, pixel};
    case 2:
      return {last_row + last_pixel, -pixel, -row};
    default:
      return {image.row(0) + last_pixel, row, -pixel};
  }
}

/// Square by square, as rows on one side are columns on the other: so the memory at hand does for both.
template <int kBytes>
void copy_pixels(const Source& source, CImage& to) {
  constexpr int kSquare = 32;
  for (int top = 0; top < to.y_size(); top += kSquare) {
    for (int left = 0; left < to.x_size(); left += kSquare) {
      const int right = std::min(left + kSquare, to.x_size());
      for (int y = top; y < std::min(top + kSquare, to.y_size()); ++y) {
        const uint8_t* from = source.first + y * source.down + left * source.right;
        uint8_t* pixel = to.row(y) + left * kBytes;
        for (int x = left; x < right; ++x, from += source.right, pixel += kBytes) std::memcpy(pixel, from, kBytes);
      }
    }
  }
}

CImage turned_ink(const CImage& image, int quarter_turns) {
  const PixPointer turned(pixRotateOrth(to_pix(image).get(), quarter_turns));
  if (!turned) throw std::bad_alloc();
  return to_image(*turned);
}

}  // namespace

CImage rotated(const CImage& image, int quarter_turns) {
  quarter_turns %= 4;
  if (quarter_turns == 0 || image.is_empty()) return image;
  I2COORD size(image.x_size(), image.y_size());
  int x_resolution = image.x_resolution(), y_resolution = image.y_resolution();
  if (quarter_turns != 2) {
    std::swap(size.x, size.y);
    std::swap(x_resolution, y_resolution);
  }
  CImage turned;
  if (image.bits_per_pixel() == 1) {
    turned = turned_ink(image, quarter_turns);
  } else {
    turned = CImage(size.x, size.y, image.bits_per_pixel());
    if (image.palette()) turned.SetPalette(*image.palette());
    const Source source = source_of(image, quarter_turns);
    image.bits_per_pixel() == 8 ? copy_pixels<1>(source, turned) : copy_pixels<3>(source, turned);
  }
  turned.set_resolution(x_resolution, y_resolution);
  return turned;
}

CImage mirrored(const CImage& image) {
  const PixPointer flipped(pixFlipLR(nullptr, to_pix(image).get()));
  if (!flipped) throw std::bad_alloc();
  return to_image(*flipped);
}

}  // namespace tevk
