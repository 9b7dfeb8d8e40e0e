#pragma once
// Which areas of a colour image count, by their size.
#include "engine/model/outlines/outline_node.h"
#include "host/image/image.h"

namespace tevk {

struct AreaLimits {
  explicit AreaLimits(const CImage& indexed);

  /// Or thin, or ragged.
  bool is_small_outline(const POLY_BASE& node) const;

  int least_area;
  int long_side;  // bars as long may be small
};

/// Leaves large areas and long bars below a node.
void remove_small_outlines(POLY_BASE& top, const AreaLimits& limits);
/// Leaves large areas only; with `strict` no holes that nothing fills, either.
void remove_thin_outlines(POLY_BASE& top, const AreaLimits& limits, bool strict = false);

}  // namespace tevk
