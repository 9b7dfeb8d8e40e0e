#pragma once
#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
struct DecompositionRun;

/// Makes picture and graphic regions of the map's cells that aren't text.
void extract_map_regions(const DecompositionRun& run, POLY_REGN& region, const RegionMaps& maps);

/// A graphic region for each stretch of cells that aren't text, without lines in them. Their pixels count from the
/// map's corner.
DLIST<POLY_REGN> copy_map_to_regions(const CellMap& classes);

}  // namespace tevk
