#pragma once
#include <cstdint>

#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CLUMP;

/// Follows the text of a map from row to row, bridges the gaps inside lines where text forks, and leaves those that a
/// gap between columns crosses.
void track_text_runs(const CellMap& classes, const CellMap& scores, uint8_t text_bits, const DLIST<CLUMP>& gaps);

}  // namespace tevk
