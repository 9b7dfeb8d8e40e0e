#pragma once
#include <bit>

#include "engine/fwx/cell_bitmap.h"

namespace tevk {

class PIXELS;

/// Ink of one row, both ends included.
struct FWX_RUN {
  int length() const { return last - first + 1; }

  int row;
  int first;
  int last;
};

/// A cell's ink, a bit to a pixel, with white all around. Column 0 is in the lowest bit but one of a row's first word.
class FwxInkRows {
 public:
  FwxInkRows() = default;
  /// All white.
  FwxInkRows(int width, int height);
  FwxInkRows(const FWX_BITMAP& bitmap);
  /// The upper left part of a 1-bit image; white where the image ends.
  FwxInkRows(const PIXELS& image, int width, int height);

  bool empty() const { return width_ == 0 || height_ == 0; }
  int width() const { return width_; }
  int height() const { return height_; }
  int words_per_row() const { return words_per_row_; }

  /// From -1 to the height.
  uint64_t* row(int y) { return words_.data() + static_cast<std::ptrdiff_t>(y + 1) * words_per_row_; }
  const uint64_t* row(int y) const { return words_.data() + static_cast<std::ptrdiff_t>(y + 1) * words_per_row_; }

  /// Adds the ink of up to 64 pixels of a row, the first one lowest.
  void add(int x, int y, uint64_t pixels) {
    uint64_t* word = row(y) + word_of(x);
    const int at = bit_of(x);
    word[0] |= pixels << at;
    if (at != 0 && pixels >> (64 - at) != 0) word[1] |= pixels >> (64 - at);
  }

  /// 64 pixels from a column on, the first one lowest; beyond the row's end they tell nothing.
  uint64_t pixels(int x, int y) const {
    const uint64_t* word = row(y) + word_of(x);
    const int at = bit_of(x);
    return at == 0 ? word[0] : word[0] >> at | word[1] << (64 - at);
  }
  bool is_ink(int x, int y) const { return (row(y)[word_of(x)] >> bit_of(x) & 1) != 0; }
  /// The nearest ink to the left of a column, -1 for none.
  int ink_before(int x, int y) const {
    const uint64_t* words = row(y);
    int i = word_of(x);
    uint64_t ink = words[i] & ((uint64_t{1} << bit_of(x)) - 1);
    while (ink == 0 && i > 0) ink = words[--i];
    return ink == 0 ? -1 : 64 * i + 62 - std::countl_zero(ink);
  }
  /// The nearest ink to the right, or the width.
  int ink_after(int x, int y) const {
    const uint64_t* words = row(y);
    int i = word_of(x + 1);
    uint64_t ink = words[i] & ~uint64_t{0} << bit_of(x + 1);
    while (ink == 0 && i + 1 < words_per_row_) ink = words[++i];
    return ink == 0 ? width_ : 64 * i + std::countr_zero(ink) - 1;
  }

  /// How many pixels of the rows in [first, end) are ink.
  int ink_in_rows(int first, int end) const;
  bool is_white() const;
  FWX_BITMAP bitmap() const;
  /// From top to bottom, then from left to right.
  std::vector<FWX_RUN> runs() const;

  /// Calls take(column) from left to right where a run of ink begins, and behind its end.
  template <class Take>
  void for_edges(int y, Take take) const {
    uint64_t before = 0;
    for (int i = 0; i < words_per_row_; ++i) {
      const uint64_t ink = row(y)[i];
      for (uint64_t edges = ink ^ (ink << 1 | before >> 63); edges != 0; edges &= edges - 1) {
        take(64 * i + std::countr_zero(edges) - 1);
      }
      before = ink;
    }
  }

 private:
  // Columns begin at -1
  static int word_of(int x) { return static_cast<int>(static_cast<unsigned>(x + 1) / 64); }
  static int bit_of(int x) { return static_cast<int>(static_cast<unsigned>(x + 1) % 64); }

  int width_ = 0;
  int height_ = 0;
  int words_per_row_ = 0;
  std::vector<uint64_t> words_;  // and one more, for what is read from the last row on
};

}  // namespace tevk
