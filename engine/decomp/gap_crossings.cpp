/*
 * Splits nothing and reports false, so the gap lists stay as they are.
 */
#include "engine/decomp/gap_search.h"

namespace tevk {

bool split_gaps_at_crossings(const GapSearch&, GapLists&) { return false; }

}  // namespace tevk
