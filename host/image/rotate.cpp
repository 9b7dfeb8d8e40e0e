/*
 * Turns images by quarters, tilts them by any angle and mirrors them. Quarter turns only move
 * pixels: those of whole bytes are copied along fixed steps through the source, while ink of 1 bit
 * is turned in squares of 8 by 8, held in a 64-bit number. A tilt works backwards, from the
 * target's pixels to their places in the source, and blends what lies around these. Mirroring is
 * left to Leptonica.
 */
#include "host/image/rotate.h"

#include <leptonica/allheaders.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <cstddef>
#include <cstring>
#include <new>
#include <utility>
#include <vector>

#include "host/base/statistics.h"
#include "host/image/bands.h"
#include "host/image/leptonica.h"
#include "host/image/pixel_blending.h"

namespace tevk {
namespace {

/// Where the first pixel of a turned image comes from, and how far from it the next ones to the right and below.
struct Source {
  const uint8_t* first;
  std::ptrdiff_t right, down;
};

// Clockwise, the bottom left pixel comes first, a step right goes up a row and a step down goes
// one pixel to the right. Three quarters start at the top right with both signs reversed. Steps
// are in bytes, so pixels of less than 8 bits can't come this way.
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

/// The middle value of a channel along the edge of an image.
uint8_t edge_value(const CImage& image, int bytes, int channel) {
  std::vector<uint8_t> values;
  for (const int y : {0, image.y_size() - 1}) {
    for (int x = 0; x < image.x_size(); ++x) values.push_back(image.row(y)[x * bytes + channel]);
  }
  for (const int x : {0, image.x_size() - 1}) {
    for (int y = 0; y < image.y_size(); ++y) values.push_back(image.row(y)[x * bytes + channel]);
  }
  return ranked_value(std::move(values));
}

// A row of the target is a straight line through the source. The part whose neighbours all lie
// inside is blended as one run, and the ends on both sides get the edge colour. Places are whole
// numbers in which one pixel is 2 to the power of 20.
template <int kBytes>
void fill_tilted(const CImage& image, double angle, CImage& to) {
  constexpr auto in_bits = [](double place) { return std::llround(std::ldexp(place, PixelPath::kPlaceBits)); };
  using Place = std::complex<double>;
  std::array<uint8_t, kBytes> beside;
  for (int i = 0; i < kBytes; ++i) beside[i] = edge_value(image, kBytes, i);
  // One step right in the target, turned back by the angle, is this step in the source, where y
  // counts downwards.
  const Place right = std::polar(1.0, -angle);
  const Place centre((image.x_size() - 1) / 2.0, (image.y_size() - 1) / 2.0);
  // Blending takes one pixel before a place and two behind it. At a width of 100, x stays below
  // 98, so the last column read is 97 + 2 = 99. In height one more row is kept back, as blend_path
  // wants another below: of 100 rows, 96 + 2 = 98 is the last one blended.
  const int64_t first_inside = in_bits(1), last_x = in_bits(image.x_size() - 2), last_y = in_bits(image.y_size() - 3);
  const int64_t x_step = in_bits(right.real()), y_step = in_bits(right.imag());
  const auto fill_row = [&](int row) {
    const Place first = centre + right * Place((1 - to.x_size()) / 2.0, row + (1 - to.y_size()) / 2.0);
    const auto path_from = [&, x = in_bits(first.real()), y = in_bits(first.imag())](int column) {
      return PixelPath{x + column * x_step, y + column * y_step, x_step, y_step};
    };
    const auto is_inside = [&](int column) {
      const PixelPath path = path_from(column);
      return path.x >= first_inside && path.y >= first_inside && path.x < last_x && path.y < last_y;
    };
    // If the line misses the inside, start reaches the width, the run is empty and the whole row
    // gets the edge colour.
    int start = 0;
    while (start < to.x_size() && !is_inside(start)) ++start;
    int end = start;
    for (const int stride : {64, 1}) {  // what lies between two places inside does so, too
      while (end + stride <= to.x_size() && is_inside(end + stride - 1)) end += stride;
    }
    uint8_t* const pixels = to.row(row);
    for (int x = 0; x < start; ++x) std::ranges::copy(beside, pixels + x * kBytes);
    blend_path<kBytes>(image.row(0), image.bytes_per_line(), path_from(start),
                       {pixels + start * kBytes, pixels + end * kBytes});
    for (int x = end; x < to.x_size(); ++x) std::ranges::copy(beside, pixels + x * kBytes);
  };
  for_bands(to.y_size(), [&](int first, int end) {
    for (int row = first; row < end; ++row) fill_row(row);
  });
}

/// Eight rows of eight pixels, a byte each, become columns.
uint64_t transposed(uint64_t square) {
  // Exchanges the bits under the mask with those `way` higher. 9 is a row and a pixel, which turns
  // squares of 2 by 2; 18 then exchanges these within 4 by 4, and 36 those within the whole.
  const auto swap = [&square](int way, uint64_t mask) {
    const uint64_t changes = (square ^ square >> way) & mask;
    square ^= changes ^ changes << way;
  };
  swap(9, 0x0055005500550055);
  swap(18, 0x0000333300003333);
  swap(36, 0x000000000F0F0F0F);
  return square;
}

CImage turned_ink(const CImage& image, int quarter_turns) {
  if (quarter_turns == 2) return turned_ink(turned_ink(image, 1), 1);
  constexpr int kSide = 8;
  const int width = image.x_size(), height = image.y_size();
  const bool is_clockwise = quarter_turns == 1;
  CImage turned(height, width, 1);
  for (int left = 0; left < width; left += kSide) {
    for (int x = 0; x < height; x += kSide) {
      uint64_t square = 0;
      for (int i = 0; i < std::min(kSide, height - x); ++i) {
        // Clockwise, the bottom row becomes the first column, so rows are read upwards: at a
        // height of 10, x = 8 takes rows 1 and 0, and the six that are missing stay empty.
        const uint8_t* const row = image.row(is_clockwise ? height - 1 - x - i : x + i);
        square |= uint64_t{row[left / kSide]} << kSide * i;
      }
      // Passing over empty squares needs the new image to start without ink.
      if (square == 0) continue;
      square = transposed(square);
      // Stops at the width, so that padding bits of the source don't become rows.
      for (int i = 0; i < std::min(kSide, width - left); ++i) {
        uint8_t* const row = turned.row(is_clockwise ? left + i : width - 1 - left - i);
        row[x / kSide] = static_cast<uint8_t>(square >> kSide * i);
      }
    }
  }
  return turned;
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
    turned = CImage::unwritten(size.x, size.y, image.bits_per_pixel());
    if (image.palette()) turned.SetPalette(*image.palette());
    const Source source = source_of(image, quarter_turns);
    image.bits_per_pixel() == 8 ? copy_pixels<1>(source, turned) : copy_pixels<3>(source, turned);
  }
  turned.set_resolution(x_resolution, y_resolution);
  return turned;
}

CImage tilted(const CImage& image, double angle) {
  const I2COORD size = tilted_size(I2COORD(image.x_size(), image.y_size()), angle);
  CImage turned = CImage::unwritten(size.x, size.y, image.bits_per_pixel(), image.x_resolution(), image.y_resolution());
  image.bits_per_pixel() == 8 ? fill_tilted<1>(image, angle, turned) : fill_tilted<3>(image, angle, turned);
  return turned;
}

I2COORD tilted_size(I2COORD size, double angle) {
  const double along = std::abs(std::cos(angle)), across = std::abs(std::sin(angle));
  // With a cosine of 0.8 and a sine of 0.6, 101 by 50 pixels need 110.8 by 100.6, so 111 by 101.
  // Where the largest side cuts this short, the image stays centred and loses its ends.
  const auto side = [](double length) { return static_cast<int>(std::min<double>(std::ceil(length), kMaxImageSide)); };
  return {side(size.x * along + size.y * across), side(size.y * along + size.x * across)};
}

CImage mirrored(const CImage& image) {
  const PixPointer flipped(pixFlipLR(nullptr, to_pix(image).get()));
  if (!flipped) throw std::bad_alloc();
  return to_image(*flipped);
}

}  // namespace tevk
