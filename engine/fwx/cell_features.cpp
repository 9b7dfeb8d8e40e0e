/*
 * Builds a cell's feature vector, contour features first and concavity features last, or gives
 * none if the bitmap is empty or the contour step rejects it.
 */
#include "engine/fwx/cell_features.h"

#include <algorithm>

#include "engine/fwx/concavity_features.h"
#include "engine/fwx/contour_features.h"

namespace tevk {
namespace {

constexpr int kLeastSide = 3;  // contours run round two pixels and more

FWX_BITMAP enlarged(const FWX_BITMAP& bitmap) {
  // Brings the shorter side to kLeastSide or more: 1 becomes 3, and 2 becomes 4.
  const int factor = std::min(bitmap.width, bitmap.height) == 1 ? 3 : 2;
  return fwx_bitmap_scale(bitmap, bitmap.width * factor, bitmap.height * factor);
}

}  // namespace

std::optional<FWX_FEATURES> fwx_features(const FWX_BITMAP& bitmap) {
  if (bitmap.empty()) return {};
  FWX_FEATURES features{};
  const std::span all(features);
  const FwxInkRows ink(bitmap);
  const bool is_small = std::min(bitmap.width, bitmap.height) < kLeastSide;
  // Only the contours need the enlarged copy; the concavities are measured on the ink as it is.
  if (!fwx_contour_features(is_small ? FwxInkRows(enlarged(bitmap)) : ink, all.first<kContourFeatures>())) return {};
  fwx_concavity_features(ink, all.last<kConcavityFeatures>());
  return features;
}

}  // namespace tevk
