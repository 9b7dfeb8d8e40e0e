#pragma once
#include "engine/fwx/fwx_types.h"

namespace tevk {

/// Decides between full stop and comma by how high the mark is for its strokes. Answers the best score.
int fwx_dot_comma_rule(FWX_CELL& cell);

}  // namespace tevk
