/*
 * Both bodies are empty: no region is added and no map drawn.
 */
#include "engine/decomp/map_regions.h"

namespace tevk {

void regions_from_map(const CellMap&, MapLevels, DLIST<POLY_REGN>&) {}
void draw_region_map(const POLY_BASE&, const RegionMaps&) {}

}  // namespace tevk
