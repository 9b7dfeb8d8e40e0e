#pragma once
#include "engine/lines/cutting/removal_attempt.h"
#include "engine/lines/cutting/rule_cutting.h"

namespace tevk {

/// Puts the pieces that a cut made into each other as they lie, and what the outline held into the pieces. What finds
/// no piece goes to `removed.inside`; the dead outlines are deleted, but for parts of lines.
void nest_pieces(POLY_STEP& outline, CutOutlines& cut, RemovedLines& removed);

}  // namespace tevk
