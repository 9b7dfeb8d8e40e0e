/*
 * Reduces a list of rectangles by rewriting pairs of them in place. simplify_rects hands the list
 * to a RectSet, which drops empty rectangles and then makes passes over the pairs until a pass
 * changes nothing or the limit is reached. For each pair the first rule that applies wins: cut an
 * overlap, join neighbours, or fill a gap. The order of the list has no meaning, since a removal
 * moves the last rectangle into the hole. The ground matters for gaps only: a bridge must keep
 * clear of its obstacles and must not look like a line.
 */
#include "engine/zones/graphics/simplify_rects.h"

#include <algorithm>
#include <utility>

#include "engine/model/outlines/axis.h"

namespace tevk {
namespace {

// Bridges add rectangles while the other rules cut or remove them, so the number of passes needs a
// bound of its own.
constexpr int kMostPasses = 21;
constexpr int kMostLineAspect = 12;  // what is longer and thinner is a line
constexpr int kObstacleMargin = 4;   // pixels

int& low_of(tagRECT& rect, Axis axis) { return axis == Axis::horizontal ? rect.left : rect.top; }
int& high_of(tagRECT& rect, Axis axis) { return axis == Axis::horizontal ? rect.right : rect.bottom; }
int low_of(const tagRECT& rect, Axis axis) { return axis == Axis::horizontal ? rect.left : rect.top; }
int high_of(const tagRECT& rect, Axis axis) { return axis == Axis::horizontal ? rect.right : rect.bottom; }

/// Whether a rectangle is as slim along the axis as lines are.
bool is_line_like(const tagRECT& rect, Axis axis, const GraphicGround& ground) {
  const int width = rect.width(), height = rect.height();
  const int dx = ground.x_resolution, dy = ground.y_resolution;
  // Empty rectangles leave here, so the divisions below never meet a zero side. At 300 dpi a
  // rectangle over 150 pixels both ways is no line, and one under 25 both ways counts as one.
  if (rect.is_empty() || (width > dx / 2 && height > dy / 2)) return false;
  if (width < dx / 12 && height < dy / 12) return true;
  if (ground.is_textual) return false;
  // Integer division drops the remainder: 259 by 20 pixels gives 12 and is not slim enough, 260 by
  // 20 gives 13 and is.
  if (axis == Axis::horizontal) return width / height > kMostLineAspect || height < dy / 20;
  return height / width > kMostLineAspect || width < dx / 20;
}

/// Cuts off what a rectangle reaches into another along the axis; the larger end that sticks out stays.
void cut_along(tagRECT& rect, const tagRECT& other, Axis axis) {
  const int before = std::max(low_of(other, axis) - low_of(rect, axis), 0);
  const int behind = std::max(high_of(rect, axis) - high_of(other, axis), 0);
  // A rect at 10..50 against another at 30..45 sticks out by 20 before and 5 behind, so it becomes
  // 10..30 and the piece behind is given up. If it lies within the other, both are 0 and its low
  // end moves to or past its high end: it is then empty, and the caller has to remove it.
  if (before <= behind) {
    low_of(rect, axis) = high_of(other, axis);
  } else {
    high_of(rect, axis) = low_of(other, axis);
  }
}

bool lies_within(const tagRECT& a, const tagRECT& b, Axis axis) {
  return low_of(b, axis) <= low_of(a, axis) && high_of(a, axis) <= high_of(b, axis);
}

class RectSet {
 public:
  RectSet(std::vector<tagRECT> rects, const GraphicGround& ground) : rects_(std::move(rects)), ground_(ground) {}

  std::vector<tagRECT> simplify() {
    std::erase_if(rects_, &tagRECT::is_empty);
    for (int pass = 0; pass < kMostPasses && run_pass(); ++pass) {
    }
    return std::move(rects_);
  }

 private:
  bool run_pass() {
    bool any_changed = false;
    for (size_t i = 0; i < rects_.size(); ++i) {
      // Both indexes are held against the current size on each turn, because the rules shrink and
      // grow the list.
      for (size_t j = 0; j < rects_.size() && i < rects_.size(); ++j) {
        if (i == j) continue;
        // At most one rule may work on a pair: after a removal, i and j can name other rectangles
        // or lie past the end.
        any_changed |= resolve_overlap(i, j) || join_beside(i, j) || join_equal(i, j, Axis::vertical) ||
                       join_equal(i, j, Axis::horizontal) || bridge(i, j);
      }
    }
    return any_changed;
  }

  void remove(size_t index) {
    rects_[index] = rects_.back();
    rects_.pop_back();
  }
  void remove_empty(size_t i, size_t j) {
    // The larger index goes first. Otherwise, if it were the last, removing the smaller would move
    // its rectangle into the hole and leave the larger index past the end.
    for (const size_t index : {std::max(i, j), std::min(i, j)}) {
      if (rects_[index].is_empty()) remove(index);
    }
  }

  bool resolve_overlap(size_t i, size_t j) {
    tagRECT& a = rects_[i];
    tagRECT& b = rects_[j];
    if (!a.overlaps(b)) return false;
    // The narrower one gives way vertically, or the lower one horizontally, so the one that spans
    // it stays whole. If neither spans the other, they overlap at a corner and a is cut.
    if (lies_within(a, b, Axis::horizontal) || lies_within(b, a, Axis::horizontal)) {
      a.width() <= b.width() ? cut_along(a, b, Axis::vertical) : cut_along(b, a, Axis::vertical);
    } else if (lies_within(a, b, Axis::vertical) || lies_within(b, a, Axis::vertical)) {
      b.height() <= a.height() ? cut_along(b, a, Axis::horizontal) : cut_along(a, b, Axis::horizontal);
    } else {
      cut_along(a, b, Axis::vertical);
    }
    remove_empty(i, j);
    return true;
  }

  /// Two that stand side by side and share their top or their bottom become a wide one, with the rest below or above.
  bool join_beside(size_t i, size_t j) {
    tagRECT& a = rects_[i];
    tagRECT& b = rects_[j];
    if (a.right != b.left || (a.top != b.top && a.bottom != b.bottom)) return false;
    // With a at 0..10 across and 0..20 down, and b at 10..30 and 0..8, b becomes 0..30 by 0..8 and
    // a keeps 0..10 by 8..20. At equal heights a takes the full width and b is left empty, to be
    // removed.
    tagRECT& higher = a.height() > b.height() ? a : b;
    tagRECT& wide = &higher == &a ? b : a;
    const int left = a.left, right = b.right;
    wide.left = left;
    wide.right = right;
    if (wide.top == higher.top) {
      higher.top = wide.bottom;
    } else {
      higher.bottom = wide.top;
    }
    remove_empty(i, j);
    return true;
  }

  /// Two of one width, one above the other, or of one height side by side, are one.
  bool join_equal(size_t i, size_t j, Axis axis) {
    const Axis across = cross_axis(axis);
    tagRECT& a = rects_[i];
    const tagRECT& b = rects_[j];
    if (high_of(a, axis) != low_of(b, axis) || low_of(a, across) != low_of(b, across) ||
        high_of(a, across) != high_of(b, across)) {
      return false;
    }
    high_of(a, axis) = high_of(b, axis);
    remove(j);
    return true;
  }

  /// Fills a narrow gap between two.
  bool bridge(size_t i, size_t j) {
    for (const Axis axis : {Axis::vertical, Axis::horizontal}) {
      const tagRECT bridge = bridge_between(i, j, axis);
      if (bridge.is_empty()) continue;
      // Two rectangles can face each other across a gap along one axis only, so giving up here
      // misses no bridge along the other.
      if (is_line_like(bridge, axis, ground_)) return false;
      rects_.push_back(bridge);
      return true;
    }
    return false;
  }

  /// What lies between two along the axis, clear of obstacles and of the other rectangles. Empty when they are too far
  /// from each other, or not opposite.
  tagRECT bridge_between(size_t i, size_t j, Axis axis) const {
    const Axis across = cross_axis(axis);
    const tagRECT& a = rects_[i];
    const tagRECT& b = rects_[j];
    const int resolution = axis == Axis::vertical ? ground_.y_resolution : ground_.x_resolution;
    const int gap = low_of(b, axis) - high_of(a, axis);
    // At 300 dpi gaps of 1 to 37 pixels qualify; pairs that touch or overlap are left to the other
    // rules.
    if (gap <= 0 || gap > resolution / 8) return {};
    tagRECT bridge;
    low_of(bridge, axis) = high_of(a, axis);
    high_of(bridge, axis) = low_of(b, axis);
    low_of(bridge, across) = std::max(low_of(a, across), low_of(b, across));
    high_of(bridge, across) = std::min(high_of(a, across), high_of(b, across));
    // Shortens the bridge from one side and never splits it. A bridge at 100..400 across, with an
    // obstacle at 150..200 and margin 4, becomes 204..400 and loses 100..150. Several obstacles
    // can use it up until it is empty.
    const auto keep_clear = [&](const tagRECT& other, int margin) {
      if (bridge.is_empty() || low_of(other, axis) >= high_of(bridge, axis) ||
          high_of(other, axis) <= low_of(bridge, axis)) {
        return;
      }
      const int from = low_of(other, across) - margin, to = high_of(other, across) + margin;
      if (from >= high_of(bridge, across) || to <= low_of(bridge, across)) return;
      if (high_of(bridge, across) > high_of(other, across)) {
        low_of(bridge, across) = to;
      } else {
        high_of(bridge, across) = from;
      }
    };
    for (const tagRECT& obstacle : ground_.obstacles) keep_clear(obstacle, kObstacleMargin);
    // The pair itself only touches the bridge along the axis and so doesn't cut it. A bridge laid
    // earlier does, which keeps a gap from being filled twice.
    for (const tagRECT& other : rects_) keep_clear(other, 0);
    return bridge;
  }

  std::vector<tagRECT> rects_;
  const GraphicGround& ground_;
};

}  // namespace

std::vector<tagRECT> simplify_rects(std::vector<tagRECT> rects, const GraphicGround& ground) {
  return RectSet(std::move(rects), ground).simplify();
}

}  // namespace tevk
