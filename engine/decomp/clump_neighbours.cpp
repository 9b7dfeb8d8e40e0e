/*
 * Finds the group that follows a given one along a row or column. The search walks the grid cell
 * by cell from one end of the reach to the other, and a shared test keeps the best candidate so
 * far.
 */
#include "engine/decomp/clump_neighbours.h"

#include <cstdlib>

#include "engine/decomp/clump_grid.h"

namespace tevk {

CHAR_GROUP* next_clump(const CLUMP_BUCKETS& grid, const CHAR_GROUP& clump, Axis axis, const ClumpReach& reach) {
  const Axis across = cross_axis(axis);
  const bool is_row = axis == Axis::horizontal;
  const auto cell_at = [&grid](int place, Axis of) {
    return of == Axis::horizontal ? grid.column_of(place) : grid.row_of(place);
  };
  const int low = std::min(reach.from, reach.to), high = std::max(reach.from, reach.to);
  // With both ends equal, the exclusive limits below let nothing through, so the answer is null.
  const int step = reach.from < reach.to ? 1 : -1;
  const int last = cell_at(reach.to, axis);
  const int cross_first = cell_at(reach.cross_low, across), cross_last = cell_at(reach.cross_high, across);

  FiledClump best{};
  int best_overlap = 0, best_distance = 0;
  const auto consider = [&](const FiledClump& other) {
    const I2COORD centre = other.box.centre();
    const int place = along(centre, axis), cross_place = along(centre, across);
    if (place <= low || place >= high || cross_place < reach.cross_low || cross_place > reach.cross_high) return;
    const int common = overlap(other.box, clump.box, across);
    if (other.clump == &clump || (reach.must_overlap && common <= 0)) return;
    // Of groups that lie one above the other, the one beside the given group counts.
    const int distance = std::abs(place - reach.from);
    const bool is_stacked = best.clump && overlap(other.box, best.box, axis) > 0;
    // Example: with a stacked rival, an overlap of 9 beats 5 even from farther off; otherwise the
    // smaller distance wins. Ties keep the earlier find.
    if (best.clump && (is_stacked ? common <= best_overlap : distance >= best_distance)) return;
    best = other;
    best_overlap = common;
    best_distance = distance;
  };
  // Multiplying by the step lets one test end both directions: from cell 7 down to 4, cell 3 gives
  // -1 and stops.
  for (int cell = cell_at(reach.from, axis); (last - cell) * step >= 0 && !best.clump; cell += step) {
    grid.for_each_in(
        is_row ? CellBlock{cell, cross_first, cell, cross_last} : CellBlock{cross_first, cell, cross_last, cell},
        consider);
  }
  return best.clump;
}

}  // namespace tevk
