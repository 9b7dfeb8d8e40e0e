#pragma once
// The lines of regions without text: bands of their content, which are cut where text needs room.
#include "engine/regions/region_content.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
class TEXT_LINE;

/// Cut lines at the rows of a box, or of a region's lines, and fit the parts to the content.
void cut_lines_at_box(POLY_REGN& region, const I2BOX& box);
void cut_lines_at_text(POLY_REGN& region, const DLIST<TEXT_LINE>& text);
/// Parts the lines in the given rows that run across a piece of text, in its middle.
void split_lines_at_column(POLY_REGN& region, const I2BOX& text, ColumnRun rows);

/// What is narrower counts as a thin strip of the region.
double thin_width(const POLY_REGN& region);

/// Orders lines from top to bottom, then from left to right.
int compare_lines(const TEXT_LINE* a, const TEXT_LINE* b);

}  // namespace tevk
