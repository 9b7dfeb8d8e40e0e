/*
 * Leaves the outline's chops unchanged, whatever the reading is.
 */
#include "engine/chop/cut_cost.h"

namespace tevk {

void classify_outline_chops(POLY_STEP&, const CHOICE&, const CutFrame&) {}

}  // namespace tevk
