#pragma once
#include "engine/fwx/templates/cell_template.h"

namespace tevk {

/// Whether a shape like Y has bars across its stem.
bool fwx_has_yen_bars(const FWX_TEMPLATE& bits);
/// Whether the top is one narrow stroke on the left.
bool fwx_has_top_of_one(const FWX_TEMPLATE& bits);

}  // namespace tevk
