/*
 * Bridges no gaps and marks no cells: both calls leave the maps unchanged.
 */
#include "engine/decomp/gap_bridging.h"

namespace tevk {

void bridge_map_gaps(const CellMap&) {}
void mark_bridged_ink_cells(const RegionMaps&, const PIXELS&, int) {}

}  // namespace tevk
