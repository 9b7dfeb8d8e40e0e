#include "engine/fwx/cell_features.h"

#include "engine/fwx/concavity_features.h"
#include "engine/fwx/contour_features.h"

namespace tevk {

std::optional<FWX_FEATURES> fwx_features(const FWX_BITMAP& bitmap) {
  FWX_FEATURES features{};
  const std::span all(features);
  if (bitmap.empty() || !fwx_contour_features(bitmap, all.first<kContourFeatures>())) return {};
  fwx_concavity_features(bitmap, all.last<kConcavityFeatures>());
  return features;
}

}  // namespace tevk
