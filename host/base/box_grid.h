#pragma once
// Finds the boxes of a page that overlap another one.
#include <cstddef>
#include <span>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

/// Boxes by the cells of the page that they touch.
class BoxGrid {
 public:
  BoxGrid() = default;
  explicit BoxGrid(std::span<const I2BOX> boxes);

  bool is_empty() const { return cells_.empty(); }
  /// The numbers of the boxes that overlap the box, by their left edges.
  std::vector<std::size_t> overlapping(const I2BOX& box) const;

 private:
  int columns_ = 0;
  int rows_ = 0;
  std::vector<I2BOX> boxes_;
  std::vector<std::vector<std::size_t>> cells_;  // row by row
};

}  // namespace tevk
