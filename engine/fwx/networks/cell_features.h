#pragma once
#include <array>
#include <optional>

#include "engine/fwx/ink_rows.h"

namespace tevk {

constexpr int kContourFeatures = 73;
constexpr int kConcavityFeatures = 18;

/// What networks see of a cell: 72 directions of its contours in 9 zones, their length, and 18 depths of its bays.
using FWX_FEATURES = std::array<uint8_t, kContourFeatures + kConcavityFeatures>;

/// None when the cell has no contour that is long enough, or too many.
std::optional<FWX_FEATURES> fwx_features(const FwxInkRows& ink);

}  // namespace tevk
