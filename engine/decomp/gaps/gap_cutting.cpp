#include "engine/decomp/gaps/gap_cutting.h"

#include <algorithm>
#include <vector>

#include "engine/model/outlines/axis.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD empty_share{0.05};   // of a row or column: fewer cells leave it empty
DOUBLE_THRESHOLD row_gap_base{7.0};   // times 4: pixels
DOUBLE_THRESHOLD row_run_base{20.0};  // times 4: pixels
DOUBLE_THRESHOLD column_gap_offset{4.5};

bool is_occupied(uint8_t cell) { return cell != 0 && cell != kGapCell; }

/// The part of a box between two rows, on the vertical axis, or two columns.
I2BOX part_of(const I2BOX& box, Axis axis, int low, int high) {
  return axis == Axis::vertical ? I2BOX(box.left, low, box.right, high) : I2BOX(low, box.top, high, box.bottom);
}

class GapCutter {
 public:
  GapCutter(const CellMap& classes, uint8_t bits, const CellMap& occupied)
      : classes_(classes), bits_(bits), occupied_(occupied) {}

  /// Cuts a box between rows, on the vertical axis, or between columns, and then the pieces along the other axis.
  /// With `is_whole` a box without gaps goes on to the other axis as well.
  void cut(const I2BOX& box, Axis axis, bool is_whole);

 private:
  std::vector<int> count_occupied(const I2BOX& box, Axis axis) const;
  void mark(const I2BOX& gap) const;

  CellMap classes_;
  uint8_t bits_;
  CellMap occupied_;
};

/// Occupied cells in each row or column of the box.
std::vector<int> GapCutter::count_occupied(const I2BOX& box, Axis axis) const {
  std::vector<int> counts(extent(box, axis));
  for (int y = box.top; y < box.bottom; ++y) {
    const uint8_t* row = occupied_.row(y);
    for (int x = box.left; x < box.right; ++x) {
      counts[axis == Axis::vertical ? y - box.top : x - box.left] += is_occupied(row[x]);
    }
  }
  return counts;
}

void GapCutter::mark(const I2BOX& gap) const {
  for (int y = gap.top; y < gap.bottom; ++y) {
    for (int x = gap.left; x < gap.right; ++x) {
      if ((classes_.row(y)[x] & bits_) == 0) occupied_.row(y)[x] = kGapCell;
    }
  }
}

/// Cells: a longer gap separates. Between columns that depends on how high they are.
double longest_joint(const I2BOX& box, Axis axis) {
  if (axis == Axis::vertical) return row_gap_base * 4 / kCellSize;
  const double height = kCellSize * box.height() / 40.0;
  return 2.5 * (column_gap_offset + height) / height;
}

void GapCutter::cut(const I2BOX& box, Axis axis, bool is_whole) {
  const int low = low_side(box, axis), high = high_side(box, axis);
  const double line_cells = extent(box, cross_axis(axis));
  const double joint = longest_joint(box, axis);
  const int shortest_run = axis == Axis::vertical ? static_cast<int>(row_run_base * 4 / kCellSize) : 0;
  const std::vector<int> counts = count_occupied(box, axis);

  int run_start = low, run_end = low;  // the piece behind the last gap
  for (int at = low; at <= high; ++at) {
    if (at < high && counts[at - low] / line_cells <= empty_share) continue;
    const bool is_gap = at - run_end > joint || run_end == low || at == high;
    if (is_gap) {
      const bool is_part = run_start != low || run_end != high;
      if (run_end - run_start > shortest_run && (is_part || is_whole)) {
        cut(part_of(box, axis, run_start, run_end), cross_axis(axis), false);
      }
      mark(part_of(box, axis, run_end, at));
      run_start = at;
    }
    run_end = at + 1;
  }
}

}  // namespace

void cut_map_gaps(const CellMap& classes, uint8_t bits, const I2BOX& cells, const CellMap& occupied) {
  const I2BOX box(std::max<int>(cells.left, 0), std::max<int>(cells.top, 0),
                  std::min<int>(cells.right, classes.width()), std::min<int>(cells.bottom, classes.height()));
  if (box.width() > 0 && box.height() > 0) GapCutter(classes, bits, occupied).cut(box, Axis::vertical, true);
}

}  // namespace tevk
