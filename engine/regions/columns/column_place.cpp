/*
 * Finds the column that a box belongs to by its overlap with each, or else by the nearest one
 * above, below or beside it.
 */
#include "engine/regions/columns/column_place.h"

#include <climits>

#include "engine/model/outlines/outline_node.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD regntidy_column_overlap_min{5};  // pixels

struct Nearest {
  const POLY_BASE* column = nullptr;
  int gap = INT_MAX;

  void take(const POLY_BASE* other, int other_gap) {
    if (other_gap < gap) *this = {other, other_gap};
  }
};

}  // namespace

ColumnPlace column_of_box(const I2BOX& box, const DLIST<POLY_BASE>& columns) {
  const int least = regntidy_column_overlap_min;
  const POLY_BASE* holder = nullptr;
  Nearest beside, stacked;
  for (const POLY_BASE* column : columns) {
    const int width = column->box.h_overlap(box), height = column->box.v_overlap(box);
    if (width >= least && height >= least) {
      // A second column with enough overlap settles it, and none is named.
      if (holder) return {nullptr, true};
      holder = column;
    } else if (width < least && height > least) {
      beside.take(column, -width);
    } else if (width >= least) {
      stacked.take(column, -height);
    }
  }
  if (holder) return {holder};
  // The column beside is chosen only if it shares some width with the stacked one. Otherwise the
  // stacked one is taken, which may be null.
  const bool are_stacked = beside.column && stacked.column && beside.column->box.h_overlap(stacked.column->box) > 0;
  return {are_stacked ? beside.column : stacked.column};
}

}  // namespace tevk
