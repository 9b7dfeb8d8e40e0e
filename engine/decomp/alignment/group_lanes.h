#pragma once
// Filed groups with their numbers side by side, for rules that look at every neighbour of every group: a halftone's dot
// has hundreds of them. Eight neighbours are judged at once.
#include <array>
#include <vector>

#include "engine/decomp/alignment/group_grid.h"
#include "host/base/lanes.h"

namespace tevk {

/// Eight neighbours, or fewer. Those that are missing have numbers all the same.
struct ClumpLanes {
  int first = 0;  // slot; the others follow
  Lanes present;  // mask
  Lanes left, top, right, bottom;
  Lanes x, y;  // centre
  Lanes band_height;

  Lanes height() const { return bottom - top; }
  /// The mask of all but the one in a slot.
  Lanes without(int slot) const {
    Lanes others = present;
    if (first <= slot && slot < first + kLaneCount) others[slot - first] = 0;
    return others;
  }
};

/// Adds up numbers of lanes. They must be settled before 16 bits run over.
class LaneSum {
 public:
  void operator+=(Lanes numbers) { open_ += numbers; }
  void settle() {
    total_ += sum_of(open_);
    open_ = Lanes{};
  }
  int total() const { return total_; }

 private:
  Lanes open_{};
  int total_ = 0;
};

class CLUMP_LANES {
 public:
  /// Takes the groups as they are; none may have been taken out of the grid.
  explicit CLUMP_LANES(const CLUMP_BUCKETS& grid);
  /// Until then all bands are 0 high.
  void take_bands();

  const CLUMP_BUCKETS& grid() const { return grid_; }
  CHAR_GROUP& clump(int slot) const { return *grid_.filed(slot).clump; }
  const I2BOX& box(int slot) const { return grid_.filed(slot).box; }
  /// The width of the widest group.
  int widest() const { return widest_; }

  /// The groups in this slot and the next ones, up to a count.
  ClumpLanes lanes_at(int slot, int count) const {
    const auto load = [&](Number number) { return load_lanes(&numbers_[number][slot]); };
    return {slot,          first_lanes(count), load(kLeft), load(kTop),       load(kRight),
            load(kBottom), load(kX),           load(kY),    load(kBandHeight)};
  }
  /// Whether a group in these cells of a row is higher.
  bool has_higher(const CellBlock& cells, int row, int height) const {
    const int16_t* first = &highest_in_cells_[row * grid_.cell_count(Axis::horizontal)];
    return std::any_of(first + cells.left, first + cells.right + 1, [height](int highest) { return highest > height; });
  }

  /// Calls `judge(lanes)` for the groups of a window's cells that may touch a box, and `judge.settle()` at the end, or
  /// earlier when there are so many that sums of numbers up to 7 would run over. Leaves out the rows of cells for which
  /// `judge.passes_over(cells, row)` answers true.
  template <class Judge>
  void for_each_near(const ClumpWindow& window, const I2BOX& box, Judge& judge) const {
    constexpr int kMostOpen = 4096 * kLaneCount;
    const CellBlock cells = cells_around(box, window.cells);
    int open = 0;
    for (int row = cells.top; row <= cells.bottom; ++row) {
      if (judge.passes_over(cells, row)) continue;
      const auto [begin, end] = grid_.slots_in_row(cells, row);
      for (int slot = begin; slot < end; slot += kLaneCount) {
        judge(lanes_at(slot, end - slot));
        if ((open += kLaneCount) < kMostOpen) continue;
        judge.settle();
        open = 0;
      }
    }
    judge.settle();
  }

 private:
  CellBlock cells_around(const I2BOX& box, const CellBlock& limits) const;

  enum Number { kLeft, kTop, kRight, kBottom, kX, kY, kBandHeight, kNumbers };

  const CLUMP_BUCKETS& grid_;
  int widest_ = 0;
  int highest_ = 0;
  std::vector<int16_t> highest_in_cells_;
  std::array<std::vector<int16_t>, kNumbers> numbers_;  // by slot, with some after the last one
};

}  // namespace tevk
