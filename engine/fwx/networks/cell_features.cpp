/*
 * Joins two measurements of a cell into one array, contours first and bays last. A cell without
 * usable contours gives none, and its bays aren't measured.
 */
#include "engine/fwx/networks/cell_features.h"

#include <algorithm>

#include "engine/fwx/ink_scaling.h"
#include "engine/fwx/networks/concavity_features.h"
#include "engine/fwx/networks/contour_features.h"

namespace tevk {
namespace {

constexpr int kLeastSide = 3;  // contours run round two pixels and more

FwxInkRows enlarged(const FwxInkRows& ink) {
  // A shorter side of 1 becomes 3 and one of 2 becomes 4, so both reach kLeastSide.
  const int factor = std::min(ink.width(), ink.height()) == 1 ? 3 : 2;
  return fwx_ink_scale(ink, ink.width() * factor, ink.height() * factor);
}

}  // namespace

std::optional<FWX_FEATURES> fwx_features(const FwxInkRows& ink) {
  if (ink.empty()) return {};
  FWX_FEATURES features{};
  const std::span all(features);
  const bool is_small = std::min(ink.width(), ink.height()) < kLeastSide;
  if (!fwx_contour_features(is_small ? enlarged(ink) : ink, all.first<kContourFeatures>())) return {};
  fwx_concavity_features(ink, all.last<kConcavityFeatures>());
  return features;
}

}  // namespace tevk
