/*
 * Answers false without looking at the search or the groups.
 */
#include "engine/decomp/neighbourhood.h"

namespace tevk {

bool classify_clumps_in_buckets(const ClumpSearch&, DLIST<CHAR_GROUP>&) { return false; }

}  // namespace tevk
