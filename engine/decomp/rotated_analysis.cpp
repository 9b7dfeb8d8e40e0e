/*
 * Has no effect on its arguments, and answers false for the analysis.
 */
#include "engine/decomp/rotated_analysis.h"

namespace tevk {

bool analyse_rotated(const ClumpSearch&, CLUMP_BUCKETS&, DLIST<CHAR_GROUP>&) { return false; }
void settle_unvoted_clumps(POLY_REGN&) {}

}  // namespace tevk
