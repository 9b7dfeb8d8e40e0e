#pragma once
#include "engine/decomp/gaps/gap_search.h"

namespace tevk {

/// Ties the ends of all gaps to gaps of the other direction or to the region's edge, and drops those with loose ends.
/// With `search_ends` new gaps are looked for at loose ends first.
void refine_gaps(GapField& rows, GapField& columns, bool search_ends);

}  // namespace tevk
