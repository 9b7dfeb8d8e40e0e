#pragma once
// Finds the boxes of a page that overlap another one.
#include <cstddef>
#include <functional>
#include <span>
#include <utility>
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

/// The same for anything that has a place on the page. The items must outlive it.
template <class Item>
class ItemGrid {
 public:
  ItemGrid() = default;
  template <class BoxOf>
  ItemGrid(std::vector<Item*> items, BoxOf box_of) : items_(std::move(items)) {
    std::vector<I2BOX> boxes;
    for (Item* item : items_) boxes.push_back(std::invoke(box_of, *item));
    grid_ = BoxGrid(boxes);
  }

  bool is_empty() const { return grid_.is_empty(); }
  /// The items whose boxes overlap the box, by their left edges.
  std::vector<Item*> overlapping(const I2BOX& box) const {
    std::vector<Item*> found;
    for (const std::size_t i : grid_.overlapping(box)) found.push_back(items_[i]);
    return found;
  }

 private:
  std::vector<Item*> items_;
  BoxGrid grid_;
};

}  // namespace tevk
