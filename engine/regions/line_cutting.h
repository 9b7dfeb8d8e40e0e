#pragma once
// The lines of regions without text: bands of their content, which are cut where text needs room.
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
class TEXT_LINE;

/// Cuts a line at the rows of the box; the iterator then stands on the part beside it.
void cut_line_at_box(POLY_REGN& region, DLIST_ITERATOR<TEXT_LINE>& line, const I2BOX& box);

/// Joins to `extent` what the region's content covers in the rows from `top` up to `bottom` and the given columns.
struct RowBand {
  int top;
  int bottom;
  int left;
  int right;
};
void row_band_extent(const POLY_REGN& region, const RowBand& band, I2BOX& extent);

// Orders for sorting: lines from top to bottom, then from left to right; regions by area, the largest first.
int compare_lines(const TEXT_LINE* a, const TEXT_LINE* b);
int compare_area_desc(const POLY_REGN* a, const POLY_REGN* b);

/// Turns overlapping lines into bands that don't overlap.
void lines_to_row_bands(POLY_REGN& region);

}  // namespace tevk
