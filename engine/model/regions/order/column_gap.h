#pragma once
#include <optional>

#include "engine/model/regions/order/place.h"

namespace tevk {

/// Where columns stand side by side. What juts out over the gap by less than a line's height is still on its side.
struct ColumnGap {
  int x;
  int line_height;

  bool is_crossed_by(const I2BOX& box) const { return box.left + line_height < x && box.right - line_height > x; }
  /// For what doesn't cross it.
  bool has_on_left(const I2BOX& box) const { return box.left + box.right < 2 * x; }
};

/// The gap that parts the most text; none when there is one column.
std::optional<ColumnGap> find_column_gap(const Places& places, int line_height);

/// The height on which text stands on both sides of the gap, less that on which something crosses it beside text.
int height_beside(const Places& places, const ColumnGap& gap);

}  // namespace tevk
