#include "engine/decomp/clump_neighbours.h"

#include <cstdlib>

#include "engine/decomp/clump_grid.h"

namespace tevk {

CHAR_GROUP* next_clump(const CLUMP_BUCKETS& grid, const CHAR_GROUP& clump, Axis axis, const ClumpReach& reach) {
  const Axis across = cross_axis(axis);
  const auto cell_at = [&grid](int place, Axis along_axis) {
    return along_axis == Axis::horizontal ? grid.column_of(place) : grid.row_of(place);
  };
  const int low = std::min(reach.from, reach.to), high = std::max(reach.from, reach.to);
  const int step = reach.from < reach.to ? 1 : -1;
  const int last = cell_at(reach.to, axis);
  const int first_across = cell_at(reach.cross_low, across), last_across = cell_at(reach.cross_high, across);

  for (int cell = cell_at(reach.from, axis); (last - cell) * step >= 0; cell += step) {
    CHAR_GROUP* best = nullptr;
    int best_overlap = 0, best_distance = 0;
    for (int cross_cell = first_across; cross_cell <= last_across; ++cross_cell) {
      const bool is_row = axis == Axis::horizontal;
      for (CHAR_GROUP* other : grid.clumps_in_cell(is_row ? cell : cross_cell, is_row ? cross_cell : cell)) {
        const I2COORD centre = other->box.centre();
        const int place = along(centre, axis), cross_place = along(centre, across);
        if (other == &clump || place <= low || place >= high) continue;
        if (cross_place < reach.cross_low || cross_place > reach.cross_high) continue;
        const int common = overlap(other->box, clump.box, across);
        if (reach.must_overlap && common <= 0) continue;
        // Of groups that lie one above the other, the one beside the given group counts.
        const int distance = std::abs(place - reach.from);
        const bool is_stacked = best && overlap(other->box, best->box, axis) > 0;
        if (best && (is_stacked ? common <= best_overlap : distance >= best_distance)) continue;
        best = other;
        best_overlap = common;
        best_distance = distance;
      }
    }
    if (best) return best;
  }
  return nullptr;
}

}  // namespace tevk
