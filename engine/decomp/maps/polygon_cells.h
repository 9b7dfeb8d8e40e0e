#pragma once
#include "engine/decomp/cell_map.h"
#include "engine/model/outlines/vector_outline.h"

namespace tevk {

/// Whether the cell that a run of pixels ends in belongs to it.
enum class RunEnd { inclusive, exclusive };

/// Calls `visit` with each run of cells that lies inside a vector outline, as the pixel row at the top of the cells
/// shows it.
template <class Visit>
void for_polygon_cells(const POLY_VECT& outline, const RegionMaps& maps, RunEnd run_end, const Visit& visit) {
  const CellMap& map = maps.classes;
  POLY_SCAN scan(outline);
  for (int y = outline.box.top; y < outline.box.bottom; y += kCellSize) {
    const int row = maps.row_of(y);
    if (row < 0 || row >= map.height()) continue;
    const std::span<const int16_t> sides = scan.row_spans(y);
    for (std::size_t i = 0; i < sides.size(); i += 2) {
      const int first = std::max(maps.column_of(sides[i]), 0);
      const int end = std::min(maps.column_of(sides[i + 1]) + (run_end == RunEnd::inclusive), map.width());
      if (first < end) visit(std::span(map.row(row) + first, map.row(row) + end));
    }
  }
}

}  // namespace tevk
