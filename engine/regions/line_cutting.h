#pragma once
// The lines of regions without text: bands of their content, which are cut where text needs room.
#include "engine/regions/region_content.h"
#include "host/base/geometry.h"

namespace tevk {

class POLY_REGN;
class TEXT_LINE;

/// Cuts a line at the rows of the box and fits the parts to the region's content. Answers the part beside the box; null
/// when there is no content.
TEXT_LINE* cut_line_at_box(POLY_REGN& region, TEXT_LINE* line, const I2BOX& box);
void cut_lines_at_box(POLY_REGN& region, const I2BOX& box);
/// Cuts the lines that run across text on both of its sides: at the middle of the text, in the rows given.
void split_lines_at_text(POLY_REGN& region, const I2BOX& text, ColumnRun rows);

/// Orders lines from top to bottom, then from left to right.
int compare_lines(const TEXT_LINE* a, const TEXT_LINE* b);

/// Turns overlapping lines into bands that don't overlap.
void lines_to_row_bands(POLY_REGN& region);

}  // namespace tevk
