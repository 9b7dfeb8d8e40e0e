#pragma once
// Cuts the pieces of text lines into columns.
#include <span>

#include "engine/regions/columns/column.h"

namespace tevk {

struct ColumnCut {
  std::span<const I2BOX> overlapped_text = {};  // boxes of text that other text overlaps, by their bottom sides
  int resolution = 0;
  bool fixed_pitch = false;
  bool finds_hidden_gutters = true;
};

/// Cuts at white gaps beside and below the pieces by turns, and adds the columns that are left. The pieces change their
/// order.
void cut_column_pieces(std::span<ColumnPiece> pieces, const ColumnCut& how, Columns& columns);

/// How many pieces, which are ordered by their left sides, lie left of a white channel that a few of them cross; 0 for
/// none. The crossing pieces are lost.
std::size_t find_hidden_gutter(std::span<ColumnPiece> pieces, int row_count, int resolution);

}  // namespace tevk
