#pragma once
#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;
struct DecompositionRun;

/// Gives every group of a region its class and paints groups, outlines and subregions into the region's maps.
void compute_maps(const DecompositionRun& run, const POLY_REGN& region, DLIST<CHAR_GROUP>& groups,
                  const RegionMaps& maps);

}  // namespace tevk
