#pragma once
// Common areas of rectangles, and the distances between them.
#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

/// 0 for rectangles that only touch.
constexpr int64_t rect_overlap_area(const tagRECT& a, const tagRECT& b) {
  int64_t width = std::min(a.right, b.right) - std::max(a.left, b.left);
  int64_t height = std::min(a.bottom, b.bottom) - std::max(a.top, b.top);
  return width <= 0 || height <= 0 ? 0 : width * height;
}

/// Summed over all pairs of one from each list.
int64_t rect_list_overlap_area(std::span<const tagRECT> a, std::span<const tagRECT> b);

constexpr bool rect_array_hit(const tagRECT& rect, std::span<const tagRECT> others) {
  return std::ranges::any_of(others, [&](const tagRECT& other) { return rect_overlap_area(rect, other) > 0; });
}

/// Across and down together; 0 for those that meet.
constexpr int rect_edge_distance(const tagRECT& a, const tagRECT& b) {
  return std::max({a.left - b.right, b.left - a.right, 0}) + std::max({a.top - b.bottom, b.top - a.bottom, 0});
}
/// To the nearest one; 0 when there is none.
constexpr int rect_min_edge_distance(const tagRECT& rect, std::span<const tagRECT> others) {
  int least = others.empty() ? 0 : INT32_MAX;
  for (const tagRECT& other : others) least = std::min(least, rect_edge_distance(rect, other));
  return least;
}

/// What is left of a rectangle without another one: the parts above, left, right and below, as far as there are any.
std::vector<tagRECT> rect_subtract(const tagRECT& from, const tagRECT& rect);

}  // namespace tevk
