#pragma once
// Where chain outlines cross the rows or columns of a band.
#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/model/outlines/axis.h"
#include "engine/model/outlines/chain_outline.h"

namespace tevk {

/// For every row from `first_row` on the x values at which outlines cross it. In ascending order, each two bound a
/// run of enclosed pixels. A table of columns is the same with x and y swapped.
class SCANLINE_TABLE {
 public:
  SCANLINE_TABLE() = default;
  SCANLINE_TABLE(int first_row, int end_row)
      : first_row_(first_row), row_count_(std::max(0, end_row - first_row)), starts_(row_count_ + 1) {}

  /// Leaves out rows outside the band. Shows in the rows once `sort` was called.
  void enter(int y, int x) {
    const auto row = static_cast<std::size_t>(y - first_row_);
    if (row < row_count_) entered_.push_back({static_cast<uint16_t>(row), static_cast<int16_t>(x)});
  }
  void sort();

  /// The crossings of a row, two for each run; none outside the band.
  std::span<const int16_t> row(int y) const {
    const auto row = static_cast<std::size_t>(y - first_row_);
    if (row >= row_count_) return {};
    return std::span(x_).subspan(starts_[row], starts_[row + 1] - starts_[row]);
  }
  int pair_count() const { return static_cast<int>(x_.size() / 2); }

 private:
  struct Crossing {
    uint16_t row;
    int16_t x;
  };

  int first_row_ = 0;
  std::size_t row_count_ = 0;
  std::vector<Crossing> entered_;
  std::vector<int16_t> x_;        // row by row
  std::vector<uint32_t> starts_;  // of the rows in x_, then its end
};

/// The table over an outline's box, with its descendants.
SCANLINE_TABLE scanline_table_from_outline(const POLY_STEP& outline, Axis lines = Axis::horizontal);
/// The same for several outlines, over the rows or columns from `first` up to `end`.
SCANLINE_TABLE scanline_table_from_outlines(const ISLIST<POLY_STEP>& outlines, int first, int end,
                                            Axis lines = Axis::horizontal);

}  // namespace tevk
