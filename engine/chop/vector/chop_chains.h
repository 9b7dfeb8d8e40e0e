#pragma once
#include "engine/chop/vector/cut_cost.h"

namespace tevk {

/// Finds cuts that cross more than one stroke: through the holes of an outline, and through two strokes of it one above
/// the other. Each is a chop, its partner, the next chop across the gap, its partner ... The other chops on the holes
/// are rejected.
void link_chop_chains(POLY_STEP& outline, const CutFrame& frame);

}  // namespace tevk
