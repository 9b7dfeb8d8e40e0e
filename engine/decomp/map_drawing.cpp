/*
 * All four bodies are empty, so the maps come back as they were passed, with no bit set or
 * cleared.
 */
#include "engine/decomp/map_drawing.h"

namespace tevk {

void draw_outline_cells(const POLY_STEP&, const RegionMaps&, uint8_t, OutlineDepth, CellChange) {}
void draw_polygon_cells(const POLY_VECT&, const RegionMaps&, uint8_t) {}
void fill_polygon_cells(const POLY_VECT&, const RegionMaps&, uint8_t, CellChange) {}
void mark_region_cells(const POLY_VECT&, const RegionMaps&, uint8_t) {}

}  // namespace tevk
