#pragma once
#include <cstdint>

#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CLUMP;

/// The cells that text is followed over.
constexpr uint8_t kTextRunBits = cell::text | cell::doubtful | cell::text_area;

/// Follows the text of a map from row to row. Where it forks or meets, it becomes one area when the white between is
/// short and clean, and is cut apart when both branches are long. `gaps` keeps white between columns open.
void track_text_runs(const CellMap& classes, const CellMap& scores, const DLIST<CLUMP>& gaps);

}  // namespace tevk
