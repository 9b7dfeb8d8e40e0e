#pragma once
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CLUMP_BUCKETS;
class POLY_REGN;
struct ClumpSearch;

/// Tells vertical from horizontal text, and empties the grid into the list; whether there is vertical text.
bool analyse_rotated(const ClumpSearch& search, CLUMP_BUCKETS& grid, DLIST<CHAR_GROUP>& clumps);

/// Lets the cells of a table decide for the groups in them that no vote told the direction of.
void settle_unvoted_clumps(POLY_REGN& table);

}  // namespace tevk
