/*
 * Tests and measures rectangles by plain comparison of their sides, also at compile time.
 */
#pragma once
#include <cstdint>

#include "host/base/geometry.h"

namespace tevk {

/// Common points count, common sides don't.
constexpr bool rects_meet(const tagRECT& a, const tagRECT& b) {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
// Equal sides are allowed, so a rectangle holds itself.
constexpr bool rect_holds(const tagRECT& outer, const tagRECT& inner) {
  return outer.left <= inner.left && outer.top <= inner.top && inner.right <= outer.right &&
         inner.bottom <= outer.bottom;
}
// Widens before multiplying: 70000 by 70000 would overflow a 32-bit int.
constexpr int64_t rect_size(const tagRECT& rect) { return int64_t{rect.width()} * rect.height(); }

}  // namespace tevk
