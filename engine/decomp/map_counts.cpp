/*
 * The arguments aren't read: each function answers zero, false or a value-initialised FrameCells,
 * whatever the map holds.
 */
#include "engine/decomp/map_counts.h"

namespace tevk {

double outline_map_score(const POLY_STEP&, const PIXELS&, int) { return 0; }
bool region_cells_bridged(const POLY_VECT&, const CellMap&) { return false; }
FrameCells count_frame_cells(const RegionMaps&, const I2BOX&, const I2BOX&) { return {}; }
bool is_border_line_box(const I2BOX&, const RegionMaps&) { return false; }

}  // namespace tevk
