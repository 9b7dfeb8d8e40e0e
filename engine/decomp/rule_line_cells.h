#pragma once
#include "engine/decomp/cell_map.h"

namespace tevk {

class POLY_REGN;
struct DecompositionRun;

/// Tells the region's rule lines that stand among text from those among pictures, and marks the cells of the latter.
void mark_line_cells(const DecompositionRun& run, POLY_REGN& region, const RegionMaps& maps);

}  // namespace tevk
