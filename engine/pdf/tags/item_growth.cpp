/*
 * Widens the box of a list or table into the free room around it. Obstacles are gathered once at
 * construction; the free area is what the container, host or page leaves when these and the other
 * lists are taken out. Strips are then cut between the list and later ones that could claim the
 * same room, and a rectangle chosen from the rest becomes its new box and shape. As boxes are
 * changed in place, the result depends on the order in which lists grow.
 */
#include "engine/pdf/tags/item_growth.h"

#include <algorithm>
#include <climits>

namespace tevk {
namespace {

/// Rows and columns of a rectangle, whose sides are looked at the same way whichever way two lists lie.
struct Span {
  int from, to;
};
Span columns_of(const I2BOX& box) { return {box.left, box.right}; }
Span rows_of(const I2BOX& box) { return {box.top, box.bottom}; }

/// Where the free area is parted between two lists that lie side by side, or one above the other. No cut when it is
/// parted already.
class Separation {
 public:
  Separation(const TRGV_Shape& free, bool is_above) : free_(free), is_above_(is_above) {}

  /// `before` lies left of the other, or above it.
  void cut(const I2BOX& before, const I2BOX& behind, TRGV_Shape& area) const {
    const Span gap{along(before).to, along(behind).from};
    if (gap.to - gap.from < kMargin) return;
    const int first = first_obstacle(gap, across(before)), last = last_obstacle(gap, across(behind));
    // A cut is needed just where both lists could reach the same place, which means that `last`,
    // seen from the one behind, lies before `first`, seen from the other.
    if (first == gap.from || last == gap.to || first <= last) return;
    // The middle is taken unless an obstacle moves it: sides at 100 and 140 with nothing between
    // give 120, but an obstacle before the second list that ends at 130 gives 130.
    const int middle = (gap.from + gap.to) / 2, at = last < middle ? std::min(first, middle) : last;
    const Span a = across(before), b = across(behind);
    area.Remove(rect({at, at + 1}, {std::min(a.from, b.from), std::max(a.to, b.to)}));
  }

 private:
  Span along(const I2BOX& box) const { return is_above_ ? rows_of(box) : columns_of(box); }
  Span across(const I2BOX& box) const { return is_above_ ? columns_of(box) : rows_of(box); }
  tagRECT rect(Span along, Span across) const {
    return is_above_ ? tagRECT{across.from, along.from, across.to, along.to}
                     : tagRECT{along.from, across.from, along.to, across.to};
  }
  TRGV_Shape obstacles_in(Span gap, Span width) const {
    TRGV_Shape obstacles(rect(gap, width));
    // What isn't free counts as an obstacle, strips cut for earlier pairs included.
    obstacles.Remove(free_);
    return obstacles;
  }
  int first_obstacle(Span gap, Span width) const {
    const TRGV_Shape obstacles = obstacles_in(gap, width);
    const tagRECT bounds = obstacles.GetBoundRectangle();
    return obstacles.IsEmpty() ? gap.to : is_above_ ? bounds.top : bounds.left;
  }
  int last_obstacle(Span gap, Span width) const {
    const TRGV_Shape obstacles = obstacles_in(gap, width);
    const tagRECT bounds = obstacles.GetBoundRectangle();
    return obstacles.IsEmpty() ? gap.from : is_above_ ? bounds.bottom : bounds.right;
  }

  const TRGV_Shape& free_;
  bool is_above_;
};

void separate(const I2BOX& a, const I2BOX& b, TRGV_Shape& area) {
  // A copy, because the cut changes `area` while the obstacles are measured against what was free
  // before it.
  const TRGV_Shape free = area;
  if (beside(a, b)) {
    const bool a_is_first = a.right < b.left;
    if (a.h_overlap(b) < 0) Separation(free, false).cut(a_is_first ? a : b, a_is_first ? b : a, area);
  } else if (stacked(a, b)) {
    const bool a_is_first = a.top < b.top;
    Separation(free, true).cut(a_is_first ? a : b, a_is_first ? b : a, area);
  }
}

/// The free rectangles that a list can take from the one that it stands in, upwards and downwards.
class Growth {
 public:
  explicit Growth(const I2BOX& items) : items_(to_rect(items)) {}

  I2BOX in(const TRGV_Shape& free) {
    for (const tagRECT& rect : free.GetRectArray()) {
      if (rect.right <= items_.left || items_.right <= rect.left) continue;
      if (rect.bottom <= items_.top || items_.bottom <= rect.top) continue;
      // Rectangles that the list crosses are reduced to their common columns: 0 to 300 and 50 to
      // 400 leave 50 to 300.
      grown_.left = std::max(grown_.left, rect.left);
      grown_.right = std::min(grown_.right, rect.right);
      grown_.top = std::min(grown_.top, rect.top);
      grown_.bottom = std::max(grown_.bottom, rect.bottom);
    }
    if (grown_.left == INT_MIN) return to_box(items_);  // it lies under other things: it stays as it is
    const std::span<const tagRECT> rects = free.GetRectArray();
    // Growing down needs the rectangles in order from top to bottom, and growing up takes them in
    // reverse, as a rectangle has to join on to the last one taken.
    for (const tagRECT& rect : rects) {
      if (rect.top == grown_.bottom && takes(rect, grown_.bottom - items_.bottom)) grown_.bottom = rect.bottom;
    }
    for (auto rect = rects.rbegin(); rect != rects.rend(); ++rect) {
      if (rect->bottom == grown_.top && takes(*rect, items_.top - grown_.top)) grown_.top = rect->top;
    }
    leave_margins();
    return to_box(grown_);
  }

 private:
  /// Whether a rectangle above or below is worth the width that it costs.
  bool takes(const tagRECT& rect, int height) {
    const bool covers_left = rect.left <= grown_.left && grown_.left < rect.right;
    const bool covers_right = rect.left < grown_.right && grown_.right <= rect.right;
    // With the list's left side at 100 and 30 rows gained so far, a narrower rectangle from 60
    // still leaves 40 and passes; one from 75 leaves 25 and is refused.
    if (!covers_left && items_.left - rect.left <= height) return false;
    if (!covers_right && rect.right - items_.right <= height) return false;
    if (!covers_left) grown_.left = rect.left;
    if (!covers_right) grown_.right = rect.right;
    return true;
  }
  void leave_margins() {
    constexpr int kMuchRoom = 50;  // pixels
    if (items_.left - grown_.left > kMuchRoom) grown_.left += kMargin;
    if (items_.top - grown_.top > kMuchRoom) grown_.top += kMargin;
    if (grown_.right - items_.right > kMuchRoom) grown_.right -= kMargin;
    if (grown_.bottom - items_.bottom > kMuchRoom) grown_.bottom -= kMargin;
  }

  tagRECT items_;
  tagRECT grown_{INT_MIN, INT_MAX, INT_MAX, INT_MIN};
};

}  // namespace

ItemGrowth::ItemGrowth(const TAGZONE_STATE& state) : state_(state), obstacles_(state.leaf_shape) {
  // Graphics and paragraphs that change after this aren't noticed, while the state's lists are
  // read afresh on each call of grow.
  for (const TZ_GRAPHIC& graphic : state.graphics) {
    if (!graphic.discarded) obstacles_.Insert(to_rect(graphic.box));
  }
  for (const TZ_PARAGBOX& box : state.paragraphs) {
    if (!box.discarded) obstacles_.Union(box.shape);
  }
}

TRGV_Shape ItemGrowth::free_area(const TZ_ITEMS& items) const {
  if (const TZ_CONTAINER* container = items.live_container()) return container->shape;
  const bool is_in_page = !items.host || items.host == &state_.root.front();
  TRGV_Shape area = is_in_page ? TRGV_Shape(tagRECT{0, 0, state_.size.x - 1, state_.size.y - 1}) : items.host->shape;
  area.Remove(state_.container_shape);
  // Regions that hold contents count as taken on the page, but a host keeps its own shape.
  if (is_in_page) area.Remove(state_.holder_shape);
  return area;
}

void ItemGrowth::grow(TZ_ITEMS& items) const {
  TRGV_Shape area = free_area(items);
  area.Remove(obstacles_);
  bool is_later = false;
  for (const TZ_ITEMS& other : state_.items) {
    if (&other != &items && !other.discarded && other.host == items.host) area.Remove(to_rect(other.box));
  }
  // `items` has to be an element of state.items, as its address marks where the later lists begin.
  // Earlier ones get no strip; their boxes were taken out as they stand.
  for (const TZ_ITEMS& other : state_.items) {
    const bool has_same_place = other.host == items.host && other.live_container() == items.live_container();
    if (is_later && !other.discarded && has_same_place) separate(items.box, other.box, area);
    is_later = is_later || &other == &items;
  }
  items.box = Growth(items.box).in(area);
  items.shape = TRGV_Shape(to_rect(items.box));
}

}  // namespace tevk
