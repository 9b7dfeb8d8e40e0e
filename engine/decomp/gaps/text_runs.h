#pragma once
#include <cstdint>
#include <vector>

#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CLUMP;

/// The cells that text is followed over.
constexpr uint8_t kTextRunBits = cell::text | cell::doubtful | cell::text_area;

/// Cells of a row that were taken out of the text; `end` is one past the last.
struct RUN_CUT {
  int row;
  int first;
  int end;
};

/// Follows the text of a map from row to row. Where it forks or meets, it becomes one area when the white between is
/// short and clean, and is cut apart when both branches are long. `gaps` keeps white between columns open.
/// Answers the cuts, which may be empty at the map's edge.
std::vector<RUN_CUT> track_text_runs(const CellMap& classes, const CellMap& scores, const DLIST<CLUMP>& gaps);

}  // namespace tevk
