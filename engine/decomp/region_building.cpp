#include "engine/decomp/region_building.h"

namespace tevk {

POLY_BASE* build_regions(const DecompositionRun&, POLY_BASE* node, ISLIST<POLY_REGN>*) { return node; }

}  // namespace tevk
