#pragma once
// Where chain outlines cross the rows of a band.
#include <cstdint>
#include <span>
#include <vector>

#include "engine/model/chain_outline.h"

namespace tevk {

/// For every row from `first_row` on the x values at which outlines cross it. In ascending order, each two bound a
/// run of enclosed pixels.
class SCANLINE_TABLE {
 public:
  SCANLINE_TABLE() = default;
  SCANLINE_TABLE(int first_row, int end_row) : first_row_(first_row), rows_(std::max(0, end_row - first_row)) {}

  /// Leaves out rows outside the band.
  void enter(int y, int x) {
    std::size_t i = static_cast<std::size_t>(y - first_row_);
    if (i < rows_.size()) rows_[i].push_back(static_cast<int16_t>(x));
  }
  void sort();

  /// The crossings of a row, two for each run; none outside the band.
  std::span<const int16_t> row(int y) const {
    std::size_t i = static_cast<std::size_t>(y - first_row_);
    return i < rows_.size() ? std::span<const int16_t>(rows_[i]) : std::span<const int16_t>();
  }
  int pair_count() const;

 private:
  int first_row_ = 0;
  std::vector<std::vector<int16_t>> rows_;
};

/// The table over an outline's box, with its descendants.
SCANLINE_TABLE scanline_table_from_outline(const POLY_STEP& outline);

}  // namespace tevk
