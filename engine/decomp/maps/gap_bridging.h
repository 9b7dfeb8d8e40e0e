#pragma once
#include "engine/decomp/cell_map.h"

namespace tevk {

class PIXELS;

/// Closes short empty gaps between cells that aren't text; the cells in them are marked as bridged.
void bridge_map_gaps(const CellMap& classes);
/// Makes specks of the bridged cells that have a label. `scale` is page pixels to a label.
void mark_bridged_ink_cells(const RegionMaps& maps, const PIXELS& hints, int scale);

}  // namespace tevk
