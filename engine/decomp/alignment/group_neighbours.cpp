/*
 * Finds the group closest to a starting place along a row or a column. The search walks cell by
 * cell from there to the other end of the reach, sifts the groups of each cell eight at a time
 * with masks, and compares those that pass one by one. It ends at the first step that yields a
 * candidate, since the cells after it hold centres further along.
 */
#include "engine/decomp/alignment/group_neighbours.h"

#include <cstdlib>

#include "engine/decomp/alignment/group_lanes.h"

namespace tevk {
namespace {

/// Looks along an axis for the nearest group. Compiled for each axis: the search runs many times for every group.
template <Axis axis>
class NextClump {
 public:
  // Both ends are moved in by one, so a reach from 100 to 60 admits centres from 61 to 99.
  NextClump(const CLUMP_LANES& lanes, const FiledClump& clump, const ClumpReach& reach)
      : lanes_(lanes),
        grid_(lanes.grid()),
        clump_(clump),
        reach_(reach),
        places_(std::min(reach.from, reach.to) + 1, std::max(reach.from, reach.to) - 1),
        cross_places_(reach.cross_low, reach.cross_high),
        own_low_(all_lanes(low_side(clump.box, across))),
        own_high_(all_lanes(high_side(clump.box, across))) {}

  const FiledClump* find() {
    const int first = cell_at(reach_.from, axis), last = cell_at(reach_.to, axis), step = first <= last ? 1 : -1;
    const int cross_first = cell_at(reach_.cross_low, across), cross_last = cell_at(reach_.cross_high, across);
    // Multiplying by the step lets one test serve both directions.
    for (int cell = first; (last - cell) * step >= 0 && !best_; cell += step) {
      if (axis == Axis::vertical) {
        consider_row({cross_first, cell, cross_last, cell}, cell);
      } else {
        // All rows of this cell column are looked at before the search may stop, as the best one
        // can stand in any of them.
        for (int row = cross_first; row <= cross_last; ++row) consider_row({cell, row, cell, row}, row);
      }
    }
    return best_;
  }

 private:
  static constexpr Axis across = cross_axis(axis);

  int cell_at(int place, Axis along) const {
    return along == Axis::horizontal ? grid_.column_of(place) : grid_.row_of(place);
  }

  /// Those that may be the next one.
  LaneSet fitting(int slot, int count) const {
    const ClumpLanes others = lanes_.lanes_at(slot, count);
    constexpr bool is_row = axis == Axis::horizontal;
    const Lanes place = is_row ? others.x : others.y, cross_place = is_row ? others.y : others.x;
    Lanes fit = others.present & places_.has(place) & cross_places_.has(cross_place);
    if (reach_.must_overlap) {
      const Lanes low = is_row ? others.top : others.left, high = is_row ? others.bottom : others.right;
      // Boxes that merely touch don't overlap: with sides from 10 to 20 and from 20 to 30, 20 > 20
      // fails.
      fit &= (high < own_high_ ? high : own_high_) > (low > own_low_ ? low : own_low_);
    }
    return LaneSet(fit);
  }

  void consider_row(const CellBlock& cells, int row) {
    const auto [begin, end] = grid_.slots_in_row(cells, row);
    for (int slot = begin; slot < end; slot += kLaneCount) {
      for (LaneSet fit = fitting(slot, end - slot); !fit.empty(); fit.drop_first())
        consider(grid_.filed(slot + fit.first()));
    }
  }

  /// Of groups that lie one above the other, the one beside the given group counts.
  void consider(const FiledClump& other) {
    // Told by address, so the caller has to pass the record in the grid itself and not a copy.
    if (&other == &clump_) return;
    const int common = overlap(other.box, clump_.box, across);
    const int distance = std::abs(along(other.box.centre(), axis) - reach_.from);
    if (best_) {
      const bool is_stacked = overlap(other.box, best_->box, axis) > 0;
      // Where the two share a stretch of the axis, the larger overlap wins even from further off:
      // 12 pixels in common at distance 44 beat 3 at distance 40. Otherwise the shorter distance
      // wins. In a tie the one found first stays.
      if (is_stacked ? common <= best_overlap_ : distance >= best_distance_) return;
    }
    best_ = &other;
    best_overlap_ = common;
    best_distance_ = distance;
  }

  const CLUMP_LANES& lanes_;
  const CLUMP_BUCKETS& grid_;
  const FiledClump& clump_;
  const ClumpReach& reach_;

  const LaneRange places_;
  const LaneRange cross_places_;
  const Lanes own_low_;
  const Lanes own_high_;

  const FiledClump* best_ = nullptr;
  int best_overlap_ = 0;
  int best_distance_ = 0;
};

}  // namespace

const FiledClump* next_clump(const CLUMP_LANES& lanes, const FiledClump& clump, Axis axis, const ClumpReach& reach) {
  return axis == Axis::horizontal ? NextClump<Axis::horizontal>(lanes, clump, reach).find()
                                  : NextClump<Axis::vertical>(lanes, clump, reach).find();
}

}  // namespace tevk
