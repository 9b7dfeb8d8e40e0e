#pragma once
// How wide the cells are that characters stand in.
namespace tevk {

class POLY_REGN;

// How far cells may differ, as shares of their width.
constexpr double kCellWidthMargin = 0.1;
constexpr double kCellGapMargin = 0.18;

/// Measures how wide the region's cells may be, and builds the column profiles of its lines anew.
void estimate_cell_widths(POLY_REGN& region, int resolution);

}  // namespace tevk
