/*
 * Works out where two segments cross and whether a segment meets a rectangle. The endless lines
 * through both segments are crossed first, and the point counts only if it lies in the bounding
 * box of each. line_touches_rect takes the cheap answers first and then uses the same crossing
 * against the four sides.
 */
#include "engine/lines/letters/line_touch.h"

#include <algorithm>
#include <cmath>

namespace tevk {
namespace {

/// y = slope * x + offset
struct Slant {
  // Needs x1 != x2, or the slope divides by zero; crossing_of_lines sorts out upright segments
  // before it makes one.
  explicit Slant(const Segment& s)
      : slope(static_cast<float>(s.y2 - s.y1) / static_cast<float>(s.x2 - s.x1)),
        offset(static_cast<float>(s.y1) - static_cast<float>(s.x1) * slope) {}
  float slope;
  float offset;
};

float height_at(const Segment& line, float x) {
  return (x - static_cast<float>(line.x1)) * Slant(line).slope + static_cast<float>(line.y1);
}

bool spans(int from, int to, float value) {
  return static_cast<float>(std::min(from, to)) <= value && value <= static_cast<float>(std::max(from, to));
}

bool box_contains(const Segment& s, F4COORD point) { return spans(s.x1, s.x2, point.x) && spans(s.y1, s.y2, point.y); }

std::optional<F4COORD> crossing_of_lines(const Segment& a, const Segment& b) {
  constexpr float kParallel = 0.0001f;
  const bool a_upright = a.x1 == a.x2, b_upright = b.x1 == b.x2;
  if (a_upright && b_upright) return std::nullopt;
  if (a_upright || b_upright) {
    // The upright segment gives x and the other one, which cannot be upright here, gives the
    // height.
    const float x = static_cast<float>(a_upright ? a.x1 : b.x1);
    return F4COORD(x, height_at(a_upright ? b : a, x));
  }
  const Slant first(a), second(b);
  if (std::abs(first.slope - second.slope) < kParallel) return std::nullopt;
  // Both heights are equal at this x: y = x and y = 10 - x give (10 - 0) / (1 + 1) = 5.
  const float x = (second.offset - first.offset) / (first.slope - second.slope);
  return F4COORD(x, height_at(a, x));
}

bool rect_contains(const tagRECT& rect, int x, int y) {
  return rect.left <= x && x <= rect.right && rect.top <= y && y <= rect.bottom;
}

}  // namespace

std::optional<I2COORD> segment_intersection(const Segment& a, const Segment& b) {
  const std::optional<F4COORD> point = crossing_of_lines(a, b);
  if (!point || !box_contains(a, *point) || !box_contains(b, *point)) return std::nullopt;
  return I2COORD(static_cast<int>(std::floor(point->x + 0.5f)), static_cast<int>(std::floor(point->y + 0.5f)));
}

bool line_touches_rect(const Segment& line, const tagRECT& rect) {
  if (std::max(line.x1, line.x2) < rect.left || std::min(line.x1, line.x2) > rect.right ||
      std::max(line.y1, line.y2) < rect.top || std::min(line.y1, line.y2) > rect.bottom) {
    return false;
  }
  // Past this, both ends lie outside, and the segment can still cut through, which shows as a
  // crossing with a side.
  if (rect_contains(rect, line.x1, line.y1) || rect_contains(rect, line.x2, line.y2)) return true;
  const auto [left, top, right, bottom] = rect;
  const Segment sides[] = {
      {left, top, right, top}, {left, top, left, bottom}, {right, bottom, left, bottom}, {right, bottom, right, top}};
  return std::ranges::any_of(sides, [&](const Segment& side) { return segment_intersection(line, side).has_value(); });
}

}  // namespace tevk
