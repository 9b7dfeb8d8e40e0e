#pragma once
#include <algorithm>
#include <span>
#include <vector>

#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

/// Where the members of a list lie: regions that share them out among themselves needn't walk along all of it. Each has
/// a point that stands for it. Who changes the list tells it.
template <class Item>
class LIST_PLACES {
 public:
  struct Member {
    Item* item;
    I2COORD point;
    int order;  // grows along the list
    int next;   // in the same cell
  };

  /// For members in the area; others make it slow.
  LIST_PLACES(const I2BOX& area, std::size_t usual_count)
      : area_(area),
        columns_(std::max(area.width(), 0) / kCell + 1),
        first_(static_cast<std::size_t>(columns_) * (std::max(area.height(), 0) / kCell + 1), kNone) {
    members_.reserve(usual_count);
  }

  struct Found {
    int order;
    int number;
  };
  /// The members whose point lies in a box, in the order of the list. Valid until the next call.
  std::span<const Found> find_in(const I2BOX& box) {
    found_.clear();
    const int left = column_of(box.left), right = column_of(box.right), bottom = row_of(box.bottom);
    for (int row = row_of(box.top); row <= bottom; ++row) {
      for (int column = left; column <= right; ++column) {
        for (int i = first_[row * columns_ + column]; i != kNone; i = members_[i].next) {
          if (box.contains(members_[i].point)) found_.push_back({members_[i].order, i});
        }
      }
    }
    std::ranges::sort(found_, {}, &Found::order);
    return found_;
  }
  const Member& operator[](int number) const { return members_[number]; }

  void add_back(Item* item, I2COORD point) { add(item, point, last_order_++); }
  /// Of several ones the last comes first.
  void add_front(Item* item, I2COORD point) { add(item, point, --first_order_); }
  /// Does nothing for what isn't a member.
  void remove(const Item* item, I2COORD point) { take_out(item, point); }
  /// Puts another item, or the same one with a new point, into the place of a member.
  void replace(const Item* item, I2COORD point, Item* by, I2COORD new_point) {
    const int member = take_out(item, point);
    if (member != kNone) add(by, new_point, members_[member].order);
  }

 private:
  static constexpr int kCell = 32;  // pixels
  static constexpr int kNone = -1;

  int column_of(int x) const { return std::clamp(x - area_.left, 0, std::max(area_.width(), 0)) / kCell; }
  int row_of(int y) const { return std::clamp(y - area_.top, 0, std::max(area_.height(), 0)) / kCell; }
  int cell_of(I2COORD point) const { return row_of(point.y) * columns_ + column_of(point.x); }
  int take_out(const Item* item, I2COORD point) {
    for (int* i = &first_[cell_of(point)]; *i != kNone; i = &members_[*i].next) {
      const int member = *i;
      if (members_[member].item != item) continue;
      *i = members_[member].next;
      return member;
    }
    return kNone;
  }
  void add(Item* item, I2COORD point, int order) {
    int& first = first_[cell_of(point)];
    members_.push_back({item, point, order, first});
    first = static_cast<int>(members_.size()) - 1;
  }

  I2BOX area_;
  int columns_;
  std::vector<int> first_;  // member of each cell
  std::vector<Member> members_;
  int first_order_ = 0;
  int last_order_ = 0;
  std::vector<Found> found_;
};

}  // namespace tevk
