#pragma once
#include <span>

#include "engine/fwx/ink_rows.h"
#include "engine/fwx/networks/cell_features.h"

namespace tevk {

/// How deep the bays are between the ink and its hull, in 9 steps down the right side and 9 up the left one.
void fwx_concavity_features(const FwxInkRows& ink, std::span<uint8_t, kConcavityFeatures> features);

}  // namespace tevk
