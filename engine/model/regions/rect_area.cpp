/*
 * Sums the common areas of two lists of rectangles, and cuts one rectangle out of another into
 * strips that don't overlap.
 */
#include "engine/model/regions/rect_area.h"

namespace tevk {

int64_t rect_list_overlap_area(std::span<const tagRECT> a, std::span<const tagRECT> b) {
  int64_t sum = 0;
  for (const tagRECT& rect : a) {
    for (const tagRECT& other : b) sum += rect_overlap_area(rect, other);
  }
  return sum;
}

std::vector<tagRECT> rect_subtract(const tagRECT& from, const tagRECT& rect) {
  if (rect_overlap_area(from, rect) == 0) return {from};
  // The side parts keep to the shared rows: (0,0,100,100) without (20,30,60,50) leaves rows 0 to
  // 30 and 50 to 100 whole, and columns 0 to 20 and 60 to 100 between them.
  int top = std::max(from.top, rect.top), bottom = std::min(from.bottom, rect.bottom);
  tagRECT parts[] = {
      {from.left, from.top, from.right, top},
      {from.left, top, rect.left, bottom},
      {rect.right, top, from.right, bottom},
      {from.left, bottom, from.right, from.bottom},
  };
  std::vector<tagRECT> left;
  for (const tagRECT& part : parts) {
    if (!part.is_empty()) left.push_back(part);
  }
  return left;
}

}  // namespace tevk
