/*
 * Collects the crossings of one or several chain outlines in a table and sorts them by row and
 * then by x. The table can be read once sort has run, which both builders see to.
 */
#include "engine/model/outlines/scan_tables.h"

#include <numeric>

namespace tevk {
namespace {

void add_crossings(const POLY_STEP& outline, Axis lines, SCANLINE_TABLE& table) {
  lines == Axis::horizontal ? outline.add_row_crossings(table) : outline.add_column_crossings(table);
}

}  // namespace

void SCANLINE_TABLE::sort() {
  std::ranges::fill(starts_, 0);
  for (Crossing crossing : entered_) ++starts_[crossing.row];
  // Turns counts into ends: rows with 2 and 4 crossings give 2, 6, 6. The loop below counts each
  // end down to its row's start, 0, 2, 6, and the last entry stays the total.
  std::partial_sum(starts_.begin(), starts_.end(), starts_.begin());
  // From the ends of the rows down to their starts.
  x_.resize(entered_.size());
  for (Crossing crossing : entered_) x_[--starts_[crossing.row]] = crossing.x;
  for (std::size_t i = 0; i < row_count_; ++i) std::sort(x_.begin() + starts_[i], x_.begin() + starts_[i + 1]);
}

SCANLINE_TABLE scanline_table_from_outline(const POLY_STEP& outline, Axis lines) {
  const Axis down = cross_axis(lines);
  SCANLINE_TABLE table(low_side(outline.box, down), high_side(outline.box, down));
  add_crossings(outline, lines, table);
  table.sort();
  return table;
}

SCANLINE_TABLE scanline_table_from_outlines(const ISLIST<POLY_STEP>& outlines, int first, int end, Axis lines) {
  SCANLINE_TABLE table(first, end);
  for (const POLY_STEP* outline : outlines) add_crossings(*outline, lines, table);
  table.sort();
  return table;
}

}  // namespace tevk
