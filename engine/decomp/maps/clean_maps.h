#pragma once
#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
struct DecompositionRun;

/// Classifies small, isolated and doubtful groups again by what the map shows around them.
void clean_maps(const DecompositionRun& run, DLIST<CHAR_GROUP>& groups, const RegionMaps& maps);

}  // namespace tevk
