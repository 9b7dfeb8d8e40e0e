/*
 * Moves, drops and adds no gaps, whatever the flag says.
 */
#include "engine/decomp/gap_search.h"

namespace tevk {

void refine_gaps(const GapSearch&, GapLists&, bool) {}

}  // namespace tevk
