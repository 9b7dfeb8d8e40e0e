/*
 * Leaves the outline as it is: the bodies are empty, so calling these steps in any order changes
 * nothing.
 */
#include "engine/chop/cut_selection.h"

namespace tevk {

void select_cluster_cuts(POLY_STEP&, const CutFrame&) {}
void reject_broken_chains(POLY_STEP&) {}
void reject_weaker_duplicates(POLY_STEP&) {}
void mark_split_cuts(POLY_STEP&, const CHAR_GROUP&, int) {}
void prune_chops(POLY_STEP&) {}
void mark_good_cuts(POLY_STEP&) {}
void keep_good_cuts(POLY_STEP&) {}
void drop_unpaired_chops(POLY_STEP&) {}

}  // namespace tevk
