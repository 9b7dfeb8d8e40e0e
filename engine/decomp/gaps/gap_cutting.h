#pragma once
#include <cstdint>

#include "engine/decomp/cell_map.h"

namespace tevk {

/// What `cut_map_gaps` writes into the cells of a gap.
constexpr uint8_t kGapCell = 0xFF;

/// Marks the wide empty bands of a box, along rows and columns in turn. `occupied` holds 1 where something stands and
/// 0 elsewhere; a cell whose class has one of the bits isn't marked. The box counts cells.
void cut_map_gaps(const CellMap& classes, uint8_t bits, const I2BOX& cells, const CellMap& occupied);

}  // namespace tevk
