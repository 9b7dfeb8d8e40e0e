#pragma once
#include <algorithm>
#include <cstdint>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

/// How much darker or lighter print is at each place of a page, so that weights can be compared across it.
class WEIGHT_GRID {
 public:
  struct Cell {
    float offset = 0;
    uint32_t count = 0;
  };

  /// For places up to the corner.
  explicit WEIGHT_GRID(I2COORD corner)
      : columns_(std::max<int>(corner.x, 0) / kCellSize + 1),
        cells_(static_cast<std::size_t>(columns_) * (std::max<int>(corner.y, 0) / kCellSize + 1)) {}

  /// Places beyond the sides count as the nearest one inside.
  Cell& at(I2COORD place) {
    int column = std::clamp(place.x / kCellSize, 0, columns_ - 1);
    int row = std::clamp(place.y / kCellSize, 0, static_cast<int>(cells_.size()) / columns_ - 1);
    return cells_[static_cast<std::size_t>(row) * columns_ + column];
  }

 private:
  static constexpr int kCellSize = 150;  // pixels

  int columns_;
  std::vector<Cell> cells_;
};

}  // namespace tevk
