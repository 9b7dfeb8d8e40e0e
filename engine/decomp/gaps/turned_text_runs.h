#pragma once
#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CLUMP;

/// Follows the text from row to row, and with `has_vertical_text` the cells of vertical text from column to column.
/// The gaps count cells.
void track_all_text_runs(const CellMap& classes, const CellMap& scores, DLIST<CLUMP>& gaps, bool has_vertical_text);

}  // namespace tevk
