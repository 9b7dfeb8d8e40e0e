#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

// How far cells may differ, as shares of their width.
constexpr double kCellWidthMargin = 0.1;
constexpr double kCellGapMargin = 0.18;

/// Marks the regions that were printed in dots or in separate cells.
void detect_dot_matrix(const ISLIST<POLY_REGN>& regions, int resolution);

/// Measures how wide the region's character cells may be.
void estimate_cell_widths(POLY_REGN& region, int resolution);

}  // namespace tevk
