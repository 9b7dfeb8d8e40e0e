/*
 * Finds a rectangle that links two lines of a paragraph without crossing obstacles. The direct
 * room between them is tried first, then the left margin and at last the right one, and the first
 * that works is returned. Along a margin the lines themselves are widened, to the other's edge or
 * to the paragraph's, before the room is sought again. The order of the two lines matters, since
 * the first is tested for lying above the second but not the other way round.
 */
#include "engine/pdf/tags/line_connection.h"

#include <algorithm>
#include <climits>

#include "engine/pdf/tags/tag_records.h"

namespace tevk {
namespace {

/// Moves the side of a gap that has less room beside the obstacles, from `low` to `high`, past them.
template <class Side>
void move_side(int& low, int& high, std::span<const tagRECT> obstacles, Side begin, Side end) {
  int first = INT_MAX, last = INT_MIN;
  for (const tagRECT& obstacle : obstacles) {
    first = std::min<int>(first, obstacle.*begin);
    last = std::max<int>(last, obstacle.*end);
  }
  // With a gap from 0 to 100 and an obstacle from 20 to 40, 20 is less than 60, so the low side
  // moves to 40 plus the margin. The limits keep the gap at least one pixel wide.
  if (first - low < high - last) {
    low = std::min(last + kMargin, high - 1);
  } else {
    high = std::max(first - kMargin, low + 1);
  }
}

std::optional<tagRECT> free_gap(tagRECT gap, bool is_above, const TRGV_Shape& obstacles) {
  if (!obstacles.IsIntersect(gap)) return gap;
  TRGV_Shape inside = obstacles;
  inside.InterSection(gap);
  if (is_above) {
    move_side(gap.left, gap.right, inside.GetRectArray(), &tagRECT::left, &tagRECT::right);
  } else {
    move_side(gap.top, gap.bottom, inside.GetRectArray(), &tagRECT::top, &tagRECT::bottom);
  }
  // What is left can still lie on an obstacle, since the limits may have stopped the side short.
  if (obstacles.IsIntersect(gap)) return {};
  return gap;
}

std::optional<tagRECT> room_between(const I2BOX& a, const I2BOX& b, const TRGV_Shape& obstacles) {
  const bool has_common_columns = a.h_overlap(b) >= 0;
  if (a.bottom < b.top) {
    if (!has_common_columns) return {};
    return free_gap({std::max(a.left, b.left), a.bottom, std::min(a.right, b.right), b.top}, true, obstacles);
  }
  if (has_common_columns) return {};
  const int from = std::min(a.right, b.right), to = std::max(a.left, b.left);
  // Here the strip would have no height, so it gets one row and reaches a pixel into the columns
  // of both lines.
  if (a.bottom == b.top) return tagRECT{from - 1, b.top - 1, to + 1, a.bottom};
  // When the text goes on at the top of the next column, with lines at rows 500 to 520 and 20 to
  // 40, the strip spans rows 20 to 520.
  return free_gap({from, b.top, to, a.bottom}, false, obstacles);
}

std::optional<ConnectedLines> connect(const I2BOX& a, const I2BOX& b, const TRGV_Shape& obstacles) {
  const std::optional<tagRECT> room = room_between(a, b, obstacles);
  if (!room) return {};
  return ConnectedLines{a, b, *room};
}

/// The left or right margin of a paragraph.
class Margin {
 public:
  Margin(bool is_right, const I2BOX& paragraph, const TRGV_Shape& obstacles)
      : is_right_(is_right), edge_(edge_of(paragraph)), obstacles_(obstacles) {}

  std::optional<ConnectedLines> connect(const I2BOX& a, const I2BOX& b) const {
    const int edge_a = edge_of(a), edge_b = edge_of(b);
    if (edge_a != edge_b) {
      // The line that ends earlier is widened to the other's end.
      const bool widens_b = lies_out(edge_a, edge_b);
      const I2BOX &line = widens_b ? b : a, &other = widens_b ? a : b;
      const std::optional<I2BOX> wide = widened(line, edge_of(other));
      // The way to a margin further out leads through the same strip, so nothing is left to try.
      if (!wide) return {};
      if (auto joined = tevk::connect(widens_b ? a : *wide, widens_b ? *wide : b, obstacles_)) return joined;
    }
    // Widening both lines helps just when the paragraph reaches out further than either.
    if (!lies_out(edge_, lies_out(edge_a, edge_b) ? edge_a : edge_b)) return {};
    const std::optional<I2BOX> wide_a = widened(a, edge_), wide_b = widened(b, edge_);
    if (!wide_a || !wide_b) return {};
    return tevk::connect(*wide_a, *wide_b, obstacles_);
  }

 private:
  int edge_of(const I2BOX& box) const { return is_right_ ? box.right : box.left; }
  bool lies_out(int edge, int other) const { return is_right_ ? edge > other : edge < other; }
  /// Nothing when an obstacle lies on the way.
  std::optional<I2BOX> widened(const I2BOX& line, int edge) const {
    const tagRECT strip{std::min(edge, edge_of(line)), line.top, std::max(edge, edge_of(line)), line.bottom};
    if (obstacles_.IsIntersect(strip)) return {};
    I2BOX wide = line;
    wide |= to_box(strip);
    return wide;
  }

  bool is_right_;
  int edge_;
  const TRGV_Shape& obstacles_;
};

}  // namespace

std::optional<ConnectedLines> connect_lines(const I2BOX& first, const I2BOX& second, const I2BOX& paragraph,
                                            const TRGV_Shape& obstacles) {
  if (auto joined = connect(first, second, obstacles)) return joined;
  if (auto joined = Margin(false, paragraph, obstacles).connect(first, second)) return joined;
  return Margin(true, paragraph, obstacles).connect(first, second);
}

}  // namespace tevk
