#pragma once
#include "engine/fwx/fwx_types.h"

namespace tevk {

/// Finds readings of the cell's bitmap and adds them to its candidates. Whether the bitmap is no letter.
bool fwx_template_classify(FWX_CELL& cell);

}  // namespace tevk
