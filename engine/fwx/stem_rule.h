#pragma once
#include "engine/fwx/fwx_types.h"

namespace tevk {

/// Tells 1, I, l and i apart by what reaches out of their stem at its ends. `strictly` lowers an I that looks like a 1.
void fwx_stem_rule(FWX_CELL& cell, bool strictly);

}  // namespace tevk
