#pragma once
// The window of a bitmap in which touching characters stand.
#include <algorithm>
#include <bit>
#include <cstdint>

#include "host/base/geometry.h"

namespace tevk {

/// A bitmap and the window of it that holds the characters, as hosts hand it over.
struct VP_BITMAP {
  uint16_t x = 0;  // of the window
  uint16_t y = 0;
  uint16_t width = 0;
  uint16_t height = 0;
  uint32_t reserved_8 = 0;
  // Pixels and rows around the window.
  uint8_t left_skip = 0;
  uint8_t top_skip = 0;
  uint8_t right_skip = 0;
  uint8_t bottom_skip = 0;
  uint32_t data_size = 0;  // bytes
  uint16_t baseline[2] = {};
  uint16_t x_line[2] = {};
  uint32_t reserved_28 = 0;
  uint8_t has_lines = 0;  // 0xFF when baseline and x-line differ
  uint8_t reserved_33[2] = {};
  uint8_t part_marks = 0;
  uint8_t touch_code = 0;  // thirds of the height in which a cut went through ink: 1, 2, 4; 8 for none
  uint8_t reserved_37[11] = {};
  uint32_t* data = nullptr;  // rows of words; the highest bit is the leftmost pixel, set for ink
};
static_assert(sizeof(VP_BITMAP) == 56);

struct CutPath {
  I2COORD start;
  I2COORD direction;
};

/// No more columns are looked at.
constexpr int kMostCutColumns = 724;

class CutWindow {
 public:
  explicit CutWindow(const VP_BITMAP& bitmap) : bitmap_(bitmap), words_per_row_(row_width(bitmap) / 32) {}

  /// Whether the bitmap has a window, and the data that it tells.
  static bool is_sound(const VP_BITMAP& bitmap) {
    const int rows = bitmap.top_skip + bitmap.height + bitmap.bottom_skip;
    const int width = row_width(bitmap);
    return bitmap.data && bitmap.width > 0 && bitmap.height > 0 && width % 32 == 0 &&
           bitmap.data_size == static_cast<uint32_t>(rows) * static_cast<uint32_t>(width / 8);
  }

  int width() const { return bitmap_.width; }
  int height() const { return bitmap_.height; }

  /// What lies outside is paper.
  bool is_ink(int x, int y) const {
    if (x < 0 || x >= width() || y < 0 || y >= height()) return false;
    const int column = x + bitmap_.left_skip;
    return word_at(column, y) >> (31 - column % 32) & 1;
  }
  /// The first column of a row, from one on, that is ink, or paper; the width when there is none.
  int find(bool ink, int from, int y) const {
    const uint32_t flip = ink ? 0 : ~uint32_t{0};
    const int end = width() + bitmap_.left_skip;
    int column = from + bitmap_.left_skip;
    uint32_t pixels = column < end ? (word_at(column, y) ^ flip) & ~uint32_t{0} >> column % 32 : 0;
    while (pixels == 0) {
      column = (column / 32 + 1) * 32;
      if (column >= end) return width();
      pixels = word_at(column, y) ^ flip;
    }
    return std::min(column / 32 * 32 + std::countl_zero(pixels), end) - bitmap_.left_skip;
  }
  /// Of a column of the window.
  int ink_in_column(int x, int from, int to) const {
    const int column = x + bitmap_.left_skip;
    int count = 0;
    for (int y = from; y < to; ++y) count += word_at(column, y) >> (31 - column % 32) & 1;
    return count;
  }
  int ink_in_column(int x) const { return ink_in_column(x, 0, height()); }
  int ink() const {
    const int first = bitmap_.left_skip, last = first + width() - 1;
    int count = 0;
    for (int y = 0; y < height(); ++y) {
      for (int word = first / 32; word <= last / 32; ++word) {
        uint32_t pixels = word_at(32 * word, y);
        if (word == first / 32) pixels &= ~uint32_t{0} >> first % 32;
        if (word == last / 32) pixels &= ~uint32_t{0} << (31 - last % 32);
        count += std::popcount(pixels);
      }
    }
    return count;
  }

  bool has_margin() const { return bitmap_.left_skip && bitmap_.right_skip && bitmap_.top_skip && bitmap_.bottom_skip; }
  /// Clears the rows and columns next to the window.
  void clear_margin() const {
    for (int x = -1; x <= width(); ++x) {
      clear(x, -1);
      clear(x, height());
    }
    for (int y = 0; y < height(); ++y) {
      clear(-1, y);
      clear(width(), y);
    }
  }

 private:
  static int row_width(const VP_BITMAP& bitmap) { return bitmap.left_skip + bitmap.width + bitmap.right_skip; }
  uint32_t& word_at(int column, int y) const {
    return bitmap_.data[(y + bitmap_.top_skip) * words_per_row_ + column / 32];
  }
  void clear(int x, int y) const {
    const int column = x + bitmap_.left_skip;
    word_at(column, y) &= ~(uint32_t{1} << (31 - column % 32));
  }

  const VP_BITMAP& bitmap_;
  int words_per_row_;
};

}  // namespace tevk
