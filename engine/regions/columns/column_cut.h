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

}  // namespace tevk
