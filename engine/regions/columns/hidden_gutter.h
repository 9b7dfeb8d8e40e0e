#pragma once
#include <span>

#include "engine/regions/columns/column.h"

namespace tevk {

/// How many pieces, which are ordered by their left sides, lie left of a white channel that a few of them cross; 0 for
/// none. The crossing pieces are lost.
std::size_t find_hidden_gutter(std::span<ColumnPiece> pieces, int row_count, int resolution);

}  // namespace tevk
