#pragma once
// A character's bitmap with what the rules of the shape classifier measure on it.
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <span>

#include "host/base/flags.h"

namespace tevk {

/// N small numbers. Searches that find nothing answer -1, and rules go on from there: places outside read as 0.
template <int N>
class Numbers {
 public:
  int operator[](int i) const { return static_cast<unsigned>(i) < N ? numbers_[i] : 0; }
  void set(int i, int value) {
    if (static_cast<unsigned>(i) < N) numbers_[i] = static_cast<int16_t>(value);
  }
  operator std::span<const int16_t>() const { return numbers_; }

 private:
  std::array<int16_t, N> numbers_{};
};

constexpr int kMaxGlyphRows = 64;  // and columns
constexpr int kMaxPieces = 15;
constexpr int kMostRowBytes = 24;  // while a glyph is loaded

/// An outline as seen from one side, as straight pieces between vertices. x runs along the side, y away from it.
struct POLYLINE {
  int vertices = 0;
  int pieces = 0;

  Numbers<kMaxPieces + 1> x;
  Numbers<kMaxPieces + 1> y;
  // Of the piece behind a vertex
  Numbers<kMaxPieces + 1> dx;
  Numbers<kMaxPieces + 1> dy;
  Numbers<kMaxPieces + 1> angle;  // degrees; above 0 away from the side
  Numbers<kMaxPieces + 1> turn;   // at the vertex
};

struct PROFILE {
  int count = 0;  // of values
  int range = 0;  // the value of an empty row
  Numbers<kMaxGlyphRows> values;
  POLYLINE poly;
};

/// How far the ink lies from one side in each row.
struct SIDE_PROFILE : PROFILE {
  POLYLINE poly_a;  // the bays: how deep each vertex lies behind the envelope
  POLYLINE poly_b;  // the envelope
  POLYLINE poly_c;  // `poly` with coarser pieces
};

/// Runs of ink in each row.
struct CROSSING_PROFILE {
  int count = 0;  // of rows
  Numbers<kMaxGlyphRows> values;
  // Rows with 0, 1, 2, 3 and more runs, in percent
  Numbers<5> bin_share;
  Numbers<5> bin_mean;  // where they lie on the average, in percent of the height
};

enum class GlyphPass : uint32_t {
  eroded = 1,
  notches_filled = 2,
  spurs_cut = 4,
  dilated = 8,
  left_notch_filled = 32,
  right_notch_filled = 64,
};

struct SISITS_GLYPH {
  int size() const { return height * stride; }
  bool is_empty() const { return height == 0; }

  // What the rules ask most: ink runs of a row, the percentage and the mean place of rows with k runs, ink pixels of a
  // row.
  int runs(int row) const { return row_crossings.values[row]; }
  int share(int k) const { return row_crossings.bin_share[k]; }
  int mean(int k) const { return row_crossings.bin_mean[k]; }
  int ink(int row) const { return row_ink.values[row]; }
  const POLYLINE& ink_poly() const { return row_ink.poly; }

  /// White outside.
  bool has_ink_at(int row, int col) const {
    return row >= 0 && row < height && col >= 0 && col < width &&
           (bits[row * stride + col / 8] & (0x80 >> (col % 8))) != 0;
  }
  /// A row of a glyph of at most 64 columns as one word, the leftmost pixel in the highest bit.
  uint64_t row_pixels(int row) const {
    uint64_t pixels;
    std::memcpy(&pixels, &bits[row * stride], sizeof pixels);
    return stride == 0 ? 0 : from_row_order(pixels) >> (64 - 8 * stride) << (64 - 8 * stride);
  }
  void set_row_pixels(int row, uint64_t pixels) {
    pixels = from_row_order(pixels);
    std::memcpy(&bits[row * stride], &pixels, stride);
  }

  int height = 0;
  int width = 0;
  int stride = 0;  // bytes a row
  // Where its first pixel lay in the record it was cut from
  int top = 0;
  int left = 0;
  int scale = 1;  // 1 and once more for each time it was halved; 0 for a doubled one
  int ink_percent = 0;
  int ink_half_row = 0;  // the rows above it, with it, hold more than half of the ink
  Flags<GlyphPass> pass_flags;

  /// Rows of packed pixels, the leftmost in the highest bit. A glyph of 64 x 64 takes 512 bytes; while one is loaded,
  /// before it is halved, it may take all.
  std::array<uint8_t, 1836> bits{};

  SIDE_PROFILE left_profile;
  SIDE_PROFILE right_profile;
  CROSSING_PROFILE row_crossings;
  PROFILE row_ink;  // pixels

 private:
  static uint64_t from_row_order(uint64_t pixels) {
    return std::endian::native == std::endian::little ? __builtin_bswap64(pixels) : pixels;
  }
};

}  // namespace tevk
