/*
 * Leaves a gap's measures alone and scores it 0, which means rejection.
 */
#include "engine/decomp/gap_search.h"

namespace tevk {

void measure_gap(const GapSearch&, CLUMP&) {}
int score_gap(const GapSearch&, const CLUMP&) { return 0; }

}  // namespace tevk
