#pragma once
#include "engine/fwx/cell_bitmap.h"

namespace tevk {

/// Makes bold strokes thinner; empty when the bitmap isn't bold, or not much would be left.
FWX_BITMAP fwx_erode_bold(const FWX_BITMAP& bitmap);

}  // namespace tevk
