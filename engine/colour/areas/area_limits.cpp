/*
 * Derives size limits from the resolution of an image and prunes trees of outlines by them. The
 * predicates given to `prune_tree` say which nodes stay.
 */
#include "engine/colour/areas/area_limits.h"

#include <cstdlib>

#include "engine/colour/areas/node_moves.h"

namespace tevk {
namespace {

constexpr int kLeastSide = 4;

}  // namespace

AreaLimits::AreaLimits(const CImage& indexed) : long_side(indexed.x_resolution() / 2) {
  constexpr float kSquareInches = 0.2f;
  // A fifth of a square inch: at 200 by 200 pixels an inch this is 8000 pixels.
  least_area = static_cast<int>(static_cast<float>(indexed.x_resolution()) * kSquareInches *
                                static_cast<float>(indexed.y_resolution()));
}

bool AreaLimits::is_small_outline(const POLY_BASE& node) const {
  // Holes have negative areas, hence the absolute values.
  return std::abs(node.area) <= least_area || node.box.width() <= kLeastSide || node.box.height() <= kLeastSide ||
         std::abs(node.area) <= node.perimeter();
}

void remove_small_outlines(POLY_BASE& top, const AreaLimits& limits) {
  prune_tree(top, [&limits](const POLY_BASE& node) {
    const int width = node.box.width(), height = node.box.height();
    // At 100 pixels an inch a bar of 60 by 5 stays although its area is small, as 60 reaches the
    // long side of 50; one of 60 by 4 goes.
    return (width >= limits.long_side && height > kLeastSide) || (height >= limits.long_side && width > kLeastSide) ||
           !limits.is_small_outline(node);
  });
}

void remove_thin_outlines(POLY_BASE& top, const AreaLimits& limits, bool strict) {
  prune_tree(top, [&limits, strict](const POLY_BASE& node) {
    return !limits.is_small_outline(node) && !(strict && node.test_flag(NodeFlag::pattern));
  });
}

}  // namespace tevk
