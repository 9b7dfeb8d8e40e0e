/*
 * Leaves the outline tree unmarked and answers a balance of 0.
 */
#include "engine/decomp/clump_marking.h"

namespace tevk {

void find_clumps_in_outline_tree(POLY_BASE*, DLIST<POLY_BASE>&, const PIXELS&, uint32_t) {}
int mark_text_outlines(POLY_BASE&) { return 0; }

}  // namespace tevk
