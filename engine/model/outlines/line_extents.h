#pragma once
#include <algorithm>
#include <limits>
#include <span>

namespace tevk {

/// What an outline encloses on one row or column around a box: the part reaching into the box, and where the
/// neighbours begin. Without ink `low` exceeds `high`.
struct OUTLINE_EXTENT {
  int low;
  int high;
  int far_low;
  int far_high;
};

/// Finds the extents of all lines of a box that reaches from `low` to `high` along them. `for_edges(visit)` calls
/// `visit(extent, place, ink_begins)` wherever the outline crosses a line.
template <class ForEdges>
void find_extents(std::span<OUTLINE_EXTENT> extents, int low, int high, const ForEdges& for_edges) {
  constexpr int kLeast = std::numeric_limits<int>::min(), kMost = std::numeric_limits<int>::max();
  std::ranges::fill(extents, OUTLINE_EXTENT{kMost, kLeast, kLeast, kMost});
  for_edges([=](OUTLINE_EXTENT& extent, int place, bool ink_begins) {
    if (ink_begins) {
      if (place > high) extent.far_high = std::min(extent.far_high, place);
    } else {
      if (place < low) extent.far_low = std::max(extent.far_low, place);
    }
  });
  for_edges([](OUTLINE_EXTENT& extent, int place, bool ink_begins) {
    if (ink_begins) {
      if (place > extent.far_low) extent.low = std::min(extent.low, place);
    } else {
      if (place < extent.far_high) extent.high = std::max(extent.high, place);
    }
  });
  for (OUTLINE_EXTENT& extent : extents) {
    extent.low = std::max(extent.low, low);
    extent.high = std::min(extent.high, high);
  }
}

}  // namespace tevk
