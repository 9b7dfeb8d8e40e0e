/*
 * Compares groups by their boxes, either upright or across a slant, with results below, at or
 * above zero as sorting needs. The infos are ordered through their groups, and the overlap and
 * width use the same slanted scale.
 */
#include "engine/blocking/member_order.h"

#include <algorithm>
#include <compare>
#include <tuple>

#include "engine/blocking/block_records.h"
#include "engine/model/groups/char_group.h"

namespace tevk {
namespace {

// Points one column further left for every four rows down get the same value: (10, 0) and (9, 4)
// both give 40.
int skewed(int x, int y) { return 4 * x + y; }
int skewed_left(const I2BOX& box) { return skewed(box.left, box.top); }
int skewed_right(const I2BOX& box) { return skewed(box.right, box.bottom); }

int sign(std::strong_ordering order) { return order < 0 ? -1 : order > 0; }

}  // namespace

int compare_groups(const CHAR_GROUP* a, const CHAR_GROUP* b) {
  const auto key = [](const I2BOX& box) { return std::tuple(box.left, box.right, box.bottom, box.top); };
  return sign(key(a->box) <=> key(b->box));
}

int compare_infos(const COMPONENT_INFO* a, const COMPONENT_INFO* b) {
  return a->group == b->group ? a->box.left - b->box.left : compare_groups(a->group, b->group);
}

int compare_group_ptrs(const CHAR_GROUP* a, const CHAR_GROUP* b) {
  const auto key = [](const I2BOX& box) {
    return std::tuple(skewed_left(box), skewed_right(box), box.bottom, box.top);
  };
  return sign(key(a->box) <=> key(b->box));
}

int compare_info_groups(const COMPONENT_INFO* a, const COMPONENT_INFO* b) {
  return compare_group_ptrs(a->group, b->group);
}

// Negative when a gap lies between them; its size is then the gap.
int group_skewed_overlap(const CHAR_GROUP& a, const CHAR_GROUP& b) {
  return std::min(skewed_right(a.box), skewed_right(b.box)) - std::max(skewed_left(a.box), skewed_left(b.box));
}

int group_skewed_width(const CHAR_GROUP& group) { return skewed_right(group.box) - skewed_left(group.box); }

}  // namespace tevk
