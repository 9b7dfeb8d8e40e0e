#pragma once
#include "engine/fwx/fwx_types.h"
#include "engine/model/groups/line_rows.h"

namespace tevk {

/// Makes an 'i' of a tall stroke that has a dot.
void fwx_dot_above_rule(FWX_CELL& cell, const LineRows& rows);

}  // namespace tevk
