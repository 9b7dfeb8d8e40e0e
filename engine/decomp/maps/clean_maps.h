#pragma once
#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;
struct DecompositionRun;

/// Classifies small, isolated and doubtful groups again by what the map shows around them.
void clean_maps(const DecompositionRun& run, DLIST<CHAR_GROUP>& groups, const RegionMaps& maps);

/// Tells the debug log what lies around the region's wide low drawings; lines of text joined by a rule look like them.
void scan_wide_graphic_children(const POLY_REGN& region, const RegionMaps& maps, int resolution);

}  // namespace tevk
