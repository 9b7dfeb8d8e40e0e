#pragma once
#include <optional>
#include <span>
#include <utility>

#include "engine/model/regions/order/column_gap.h"
#include "engine/model/regions/order/place.h"

namespace tevk {

/// What stands above and what stands below a level rule that parts the text: one that reaches over the gap between
/// columns, or over nearly all of the width.
std::optional<std::pair<Places, Places>> part_at_rule(const Places& places, std::span<const I2BOX> rules,
                                                      const std::optional<ColumnGap>& gap, int line_height);

/// Takes out what stands below a rule that a column passes on the right, as an advertisement does: the text above the
/// rule goes on in that column.
Places take_advertisement(Places& places, std::span<const I2BOX> rules);

}  // namespace tevk
