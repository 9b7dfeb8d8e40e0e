/*
 * Takes a region with its groups and leaves both unchanged.
 */
#include "engine/decomp/compute_maps.h"

namespace tevk {

void compute_maps(const DecompositionRun&, const POLY_REGN&, DLIST<CHAR_GROUP>&, const RegionMaps&) {}

}  // namespace tevk
