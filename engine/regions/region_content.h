#pragma once
// Where the content of a region lies that isn't text: its outline, or the nodes in it.
#include <span>
#include <vector>

#include "engine/model/outlines/vector_outline.h"
#include "host/base/geometry.h"

namespace tevk {

class POLY_REGN;

/// The boxes of what the region covers in each band; empty for nothing. Nodes inside the rows count whole.
std::vector<I2BOX> content_in_bands(const POLY_REGN& region, std::span<const RowBand> bands);

struct ColumnRun {
  int top;
  int bottom;
};
/// The rows above and below a point of the region that its content leaves free on the point's column.
ColumnRun column_free_run(const POLY_REGN& region, I2COORD point);

}  // namespace tevk
