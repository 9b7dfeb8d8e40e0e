#pragma once
#include <algorithm>
#include <span>
#include <vector>

#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

/// Where the members of a list lie: regions that share them out among themselves needn't walk along all of it. Who
/// changes the list tells it.
template <class Item>
class LIST_PLACES {
 public:
  LIST_PLACES(const DLIST<Item>& list, const I2BOX& area)
      : area_(area),
        columns_(std::max(area.width(), 0) / kCell + 1),
        first_(static_cast<std::size_t>(columns_) * (std::max(area.height(), 0) / kCell + 1), kNone) {
    entries_.reserve(list.size());
    for (Item* item : list) add_back(item);
  }

  /// The members whose box centre lies in a box, in the order of the list. Valid until the next call.
  std::span<Item* const> centred_in(const I2BOX& box) {
    found_.clear();
    for (int row = row_of(box.top); row <= row_of(box.bottom); ++row) {
      for (int column = column_of(box.left); column <= column_of(box.right); ++column) {
        for (int i = first_[row * columns_ + column]; i != kNone; i = entries_[i].next) {
          if (box.contains(entries_[i].centre)) found_.push_back(i);
        }
      }
    }
    std::ranges::sort(found_, {}, [this](int i) { return entries_[i].order; });
    items_.clear();
    for (int i : found_) items_.push_back(entries_[i].item);
    return items_;
  }

  void add_back(Item* item) { add(item, ++last_order_); }
  /// The items stand at the front of the list, or are about to.
  void add_front(const DLIST<Item>& items) {
    int order = first_order_ -= static_cast<int>(items.size());
    for (Item* item : items) add(item, order++);
  }
  /// Does nothing for what isn't a member.
  void remove(const Item* item) {
    for (int* i = &first_[cell_of(item->box.centre())]; *i != kNone; i = &entries_[*i].next) {
      if (entries_[*i].item != item) continue;
      *i = entries_[*i].next;
      return;
    }
  }

 private:
  static constexpr int kCell = 32;  // pixels
  static constexpr int kNone = -1;

  struct Entry {
    Item* item;
    I2COORD centre;
    int order;  // grows along the list
    int next;   // in the same cell
  };

  int column_of(int x) const { return std::clamp(x - area_.left, 0, std::max(area_.width(), 0)) / kCell; }
  int row_of(int y) const { return std::clamp(y - area_.top, 0, std::max(area_.height(), 0)) / kCell; }
  int cell_of(I2COORD point) const { return row_of(point.y) * columns_ + column_of(point.x); }
  void add(Item* item, int order) {
    int& first = first_[cell_of(item->box.centre())];
    entries_.push_back({item, item->box.centre(), order, first});
    first = static_cast<int>(entries_.size()) - 1;
  }

  I2BOX area_;
  int columns_;
  std::vector<int> first_;  // entry of each cell
  std::vector<Entry> entries_;
  int first_order_ = 0;
  int last_order_ = 0;
  std::vector<int> found_;
  std::vector<Item*> items_;
};

}  // namespace tevk
