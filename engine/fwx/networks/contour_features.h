#pragma once
#include <span>

#include "engine/fwx/ink_rows.h"
#include "engine/fwx/networks/cell_features.h"

namespace tevk {

/// Which ways the contours run in each of 3 x 3 zones, 8 directions each, then how long they are for the bitmap's
/// height. False, and nothing written, when no contour is long enough or there are too many.
bool fwx_contour_features(FwxInkRows ink, std::span<uint8_t, kContourFeatures> features);

}  // namespace tevk
