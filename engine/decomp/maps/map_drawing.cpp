/*
 * Changes bits of the class map along or inside outlines given in page pixels. Chains are followed
 * step by step and touch the map when they enter another cell; polygon sides are walked from cell
 * to cell, and insides are filled by runs of cells. Setting and clearing share one pen, so both
 * take the same path over the map.
 */
#include "engine/decomp/maps/map_drawing.h"

#include <cstdlib>

#include "engine/decomp/maps/polygon_cells.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/chain_visits.h"

namespace tevk {
namespace {

/// What happens to each cell that is drawn.
struct CellPen {
  // A cell is masked with `kept`, then gets `added`. Setting masks nothing away; clearing adds
  // nothing. Applying it twice changes no more than once, so a chain may come back to a cell.
  uint8_t kept;
  uint8_t added;

  CellPen(uint8_t bits, CellChange change)
      : kept(change == CellChange::set ? 0xFF : static_cast<uint8_t>(~bits)),
        added(change == CellChange::set ? bits : 0) {}
  void operator()(uint8_t& code) const { code = static_cast<uint8_t>((code & kept) | added); }
};

void draw_chain(const POLY_STEP& chain, const RegionMaps& maps, CellPen pen) {
  const CellMap& map = maps.classes;
  int column = -1, row = -1;
  auto go_to = [&](int x, int y) {
    const int new_column = maps.column_of(x), new_row = maps.row_of(y);
    if (new_column == column && new_row == row) return;
    column = new_column;
    row = new_row;
    if (map.contains(column, row)) pen(map.row(row)[column]);
  };
  const I2BOX& box = chain.box;
  // A box within one cell has all its steps there, so a single mark does for the whole chain.
  const bool in_one_cell =
      maps.column_of(box.left) == maps.column_of(box.right) && maps.row_of(box.top) == maps.row_of(box.bottom);
  if (in_one_cell) {
    go_to(box.left, box.top);
  } else {
    for (ChainStep step : chain.steps()) go_to(step.x, step.y);
  }
}

}  // namespace

void draw_outline_cells(const POLY_STEP& outline, const RegionMaps& maps, uint8_t bits, OutlineDepth depth,
                        CellChange change) {
  const CellPen pen(bits, change);
  for_nested_chains(outline, depth == OutlineDepth::alone ? 0 : kDeepestNesting,
                    [&](const POLY_STEP& chain) { draw_chain(chain, maps, pen); });
}

void draw_polygon_cells(const POLY_VECT& outline, const RegionMaps& maps, uint8_t bits) {
  int column = maps.column_of(outline.start.x), row = maps.row_of(outline.start.y);
  maps.classes.set(column, row, bits);
  for (VectorEdge edge : outline.edges()) {
    const int dx = maps.column_of(edge.end_x()) - column, dy = maps.row_of(edge.end_y()) - row;
    const int columns = std::abs(dx), rows = std::abs(dy);
    // Goes along the axis on which the edge's middle line lies farther ahead.
    for (int across = 0, down = 0; across < columns || down < rows;) {
      // Each move is to a side neighbour, which leaves no diagonal gaps. For 3 columns and 1 row
      // the moves are across, down, across, across. Once one axis is used up, the comparison picks
      // the other, so the walk ends exactly in the cell of the edge's end, where the next edge
      // starts.
      if ((2 * across + 1) * rows < (2 * down + 1) * columns) {
        column += dx > 0 ? 1 : -1;
        ++across;
      } else {
        row += dy > 0 ? 1 : -1;
        ++down;
      }
      maps.classes.set(column, row, bits);
    }
  }
}

void fill_polygon_cells(const POLY_VECT& outline, const RegionMaps& maps, uint8_t bits, CellChange change) {
  const CellPen pen(bits, change);
  for_polygon_cells(outline, maps, RunEnd::inclusive, [&](std::span<uint8_t> cells) {
    for (uint8_t& code : cells) pen(code);
  });
}

void mark_region_cells(const POLY_VECT& outline, const RegionMaps& maps, uint8_t area) {
  for_polygon_cells(outline, maps, RunEnd::exclusive, [&](std::span<uint8_t> cells) {
    // Other marks stay: a text cell keeps its text bit and gains the area.
    for (uint8_t& code : cells) code = static_cast<uint8_t>((code & ~cell::doubtful) | area);
  });
}

}  // namespace tevk
