#pragma once
#include "engine/decomp/cell_map.h"

namespace tevk {

struct BlockingPage;

/// Tells what kinds of regions cover each cell of the page.
MapBuffer build_region_map(const BlockingPage& page);
void show_region_map(const CellMap& map);
/// Takes small text inside graphics for noise, on the map as well.
void demote_text_in_graphics(BlockingPage& page, const CellMap& map);

}  // namespace tevk
