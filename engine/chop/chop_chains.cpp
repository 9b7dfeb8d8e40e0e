/*
 * The chain functions leave the outline and its chops unchanged.
 */
#include "engine/chop/cut_selection.h"

namespace tevk {

void hole_chains(POLY_STEP&, const CutFrame&) {}
void double_crossing_chains(POLY_STEP&, const CutFrame&) {}
void rescore_chain_starts(POLY_STEP&, const CutFrame&) {}

}  // namespace tevk
