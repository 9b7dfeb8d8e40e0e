#pragma once
// Changes to every cell of a map.
#include <cstdint>

#include "engine/decomp/cell_map.h"

namespace tevk {

void clear_map_bits(const CellMap& map, uint8_t bits);
/// Leaves one class to a cell: a line before a picture, that before a speck, doubtful text and text.
void normalise_map_codes(const CellMap& map);
/// Closes short gaps in vertical runs of line cells.
void extrapolate_separators(const CellMap& map);

}  // namespace tevk
