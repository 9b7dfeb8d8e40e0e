#pragma once
#include <bit>

#include "engine/fwx/cell_bitmap.h"

namespace tevk {

/// A cell's ink, a bit to a pixel, with white all around. Column 0 is in the lowest bit but one of a row's first word.
class FwxInkRows {
 public:
  explicit FwxInkRows(const FWX_BITMAP& bitmap);

  int width() const { return width_; }
  int height() const { return height_; }
  int words_per_row() const { return words_per_row_; }

  /// From -1 to the height.
  uint64_t* row(int y) { return words_.data() + static_cast<std::ptrdiff_t>(y + 1) * words_per_row_; }
  const uint64_t* row(int y) const { return words_.data() + static_cast<std::ptrdiff_t>(y + 1) * words_per_row_; }

  bool is_ink(int x, int y) const { return (row(y)[(x + 1) / 64] >> (x + 1) % 64 & 1) != 0; }
  /// The nearest ink to the left of a column, -1 for none.
  int ink_before(int x, int y) const {
    const uint64_t* words = row(y);
    int i = (x + 1) / 64;
    uint64_t ink = words[i] & ((uint64_t{1} << (x + 1) % 64) - 1);
    while (ink == 0 && i > 0) ink = words[--i];
    return ink == 0 ? -1 : 64 * i + 62 - std::countl_zero(ink);
  }
  /// The nearest ink to the right, or the width.
  int ink_after(int x, int y) const {
    const uint64_t* words = row(y);
    int i = (x + 2) / 64;
    uint64_t ink = words[i] & ~uint64_t{0} << (x + 2) % 64;
    while (ink == 0 && i + 1 < words_per_row_) ink = words[++i];
    return ink == 0 ? width_ : 64 * i + std::countr_zero(ink) - 1;
  }

 private:
  int width_;
  int height_;
  int words_per_row_;
  std::vector<uint64_t> words_;  // and one more, for what is read from the last row on
};

}  // namespace tevk
