#pragma once
#include <any>

#include "engine/fwx/fwx_types.h"
#include "engine/model/groups/line_rows.h"

namespace tevk {

/// Reads a cell: templates first, then the checks that tell look-alikes apart. Fills in the cell's candidates; whether
/// the cell looks like no letter at all. What is `kept` with its pixels spares others like it the templates.
bool fwx_classify_cell(FWX_CELL& cell, const LineRows& rows, std::any* kept = nullptr);

}  // namespace tevk
