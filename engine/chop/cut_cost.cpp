/*
 * Costs, sums and overlaps come out as 0 for whatever chops and frame are passed, and the
 * functions without an answer leave chops and outlines unchanged.
 */
#include "engine/chop/cut_cost.h"

namespace tevk {

int pair_cost(const CHOP&, const CutFrame&, const CHOP*) { return 0; }
ChainCost chain_cost(const CHOP&, const CutFrame&) { return {}; }
ChainCost chain_array_cost(std::span<CHOP* const>, const CutFrame&) { return {}; }
int chain_overlap(const CHOP&, const CHOP&) { return 0; }
void score_chop(CHOP&, const CutFrame&) {}
void set_chop_boxes(POLY_STEP&) {}
void score_outline_chops(POLY_STEP&, const CutFrame&) {}
void set_chop_overlaps(POLY_STEP&) {}

}  // namespace tevk
