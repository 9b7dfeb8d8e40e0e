/*
 * Leaves the outline as it is, whatever the group and frame.
 */
#include "engine/chop/cut_selection.h"

namespace tevk {

void thin_parallel_runs(POLY_STEP&, const CHAR_GROUP&, const CutFrame&) {}

}  // namespace tevk
