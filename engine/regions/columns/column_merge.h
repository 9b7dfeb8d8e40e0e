#pragma once
// Puts the columns together that the pieces of a page were cut into, and keeps those that count.
#include <span>

#include "engine/regions/columns/column.h"

namespace tevk {

struct ColumnSets {
  Columns aligned = {};  // of blocks with even edges
  Columns minor = {};    // of headings, captions and the like
  Columns others = {};
};

/// Separators are boxes of horizontal rules. Unless the page has columns side by side, only those that are parts of
/// tables and lists are left.
Columns merge_column_sets(ColumnSets sets, std::span<const I2BOX> separators, int resolution);

}  // namespace tevk
