#pragma once
// The nearest groups in a row or a column.
#include "engine/decomp/alignment/group_grid.h"
#include "engine/model/outlines/axis.h"

namespace tevk {

class CLUMP_LANES;

struct ClumpReach {
  int from;  // along the axis; the search may go either way, and neither end counts
  int to;
  int cross_low;  // the centre lies between these across the axis, or on them
  int cross_high;
  bool must_overlap = true;  // across the axis

  bool operator==(const ClumpReach&) const = default;
};
/// The nearest group from a place on along an axis; null when there is none.
const FiledClump* next_clump(const CLUMP_LANES& lanes, const FiledClump& clump, Axis axis, const ClumpReach& reach);

/// The nearest groups of a window that end before a group starts, and that start behind its end.
struct SideClumps {
  CHAR_GROUP* before = nullptr;
  CHAR_GROUP* after = nullptr;
};
template <class Counts>
SideClumps nearest_at_sides(const CLUMP_BUCKETS& grid, const ClumpWindow& window, const CHAR_GROUP& clump, Axis axis,
                            Counts counts) {
  const int low = low_side(clump.box, axis), high = high_side(clump.box, axis);
  SideClumps nearest;
  grid.for_each_near(window, [&](const FiledClump& other) {
    if (other.clump == &clump || !counts(other.box)) return;
    const auto [before, after] = nearest;
    if (high_side(other.box, axis) <= low) {
      if (!before || high_side(other.box, axis) > high_side(before->box, axis)) nearest.before = other.clump;
    } else if (low_side(other.box, axis) >= high) {
      if (!after || low_side(other.box, axis) < low_side(after->box, axis)) nearest.after = other.clump;
    }
  });
  return nearest;
}

}  // namespace tevk
