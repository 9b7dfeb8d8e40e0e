/*
 * Finds overlapping boxes without comparing against all of them. The constructor enters each box's
 * number in the square cells it touches; a query looks only through the cells under its own box
 * and tests the boxes listed there.
 */
#include "host/base/box_grid.h"

#include <algorithm>

namespace tevk {
namespace {

constexpr int kCellSize = 64;  // pixels

// Edges left of or above the page count as 0; an edge at 130 is in cell 2.
int cell_of(int edge) { return std::max(edge, 0) / kCellSize; }

}  // namespace

BoxGrid::BoxGrid(std::span<const I2BOX> boxes) : boxes_(boxes.begin(), boxes.end()) {
  I2BOX extent(0, 0, 0, 0);
  for (const I2BOX& box : boxes) extent |= box.bottom_right();
  if (extent.right == 0 || extent.bottom == 0) return;
  columns_ = cell_of(extent.right) + 1;
  rows_ = cell_of(extent.bottom) + 1;
  cells_.resize(static_cast<std::size_t>(columns_) * rows_);
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    for (int row = cell_of(boxes[i].top); row <= cell_of(boxes[i].bottom); ++row) {
      for (int column = cell_of(boxes[i].left); column <= cell_of(boxes[i].right); ++column) {
        cells_[row * columns_ + column].push_back(i);
      }
    }
  }
}

std::vector<std::size_t> BoxGrid::overlapping(const I2BOX& box) const {
  std::vector<std::size_t> found;
  const int left = cell_of(box.left);
  const int top = cell_of(box.top);
  for (int row = top; row <= std::min(cell_of(box.bottom), rows_ - 1); ++row) {
    for (int column = left; column <= std::min(cell_of(box.right), columns_ - 1); ++column) {
      for (const std::size_t i : cells_[row * columns_ + column]) {
        const I2BOX& other = boxes_[i];
        // A box is listed in several cells but must be found once, so only the first cell that
        // both boxes share counts. With a query from column 1 and a box from column 0, that is
        // column 1.
        const bool is_first_cell =
            column == std::max(left, cell_of(other.left)) && row == std::max(top, cell_of(other.top));
        if (is_first_cell && other.overlaps(box)) found.push_back(i);
      }
    }
  }
  std::ranges::stable_sort(found, {}, [this](std::size_t i) { return boxes_[i].left; });
  return found;
}

}  // namespace tevk
