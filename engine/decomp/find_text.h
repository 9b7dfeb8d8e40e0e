#pragma once
#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;
struct DecompositionRun;

/// Makes text regions of the map's text areas, separated by white space, and gives them their groups.
void find_text(const DecompositionRun& run, POLY_REGN& region, DLIST<CHAR_GROUP>& groups, const RegionMaps& maps);

}  // namespace tevk
