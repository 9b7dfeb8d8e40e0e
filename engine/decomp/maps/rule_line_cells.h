#pragma once
#include "engine/decomp/cell_map.h"

namespace tevk {

class POLY_REGN;
struct DecompositionRun;

/// Tells the region's rule lines that stand among text from those among pictures. Lines that change sides by it get new
/// marks on the map.
void mark_line_cells(const DecompositionRun& run, POLY_REGN& region, const RegionMaps& maps);

}  // namespace tevk
