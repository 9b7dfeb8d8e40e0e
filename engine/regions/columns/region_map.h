#pragma once
#include <cstdint>
#include <vector>

#include "engine/decomp/cell_map.h"

namespace tevk {

struct BlockingPage;

/// What kinds of regions cover each cell of the page.
struct RegionMap {
  std::vector<uint8_t> bytes;
  CellMap cells;
};
RegionMap build_region_map(const BlockingPage& page);
void show_region_map(const RegionMap& map);
/// Takes small text inside graphics for noise, on the map as well.
void demote_text_in_graphics(BlockingPage& page, const RegionMap& map);

}  // namespace tevk
