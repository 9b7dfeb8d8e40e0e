#pragma once
// The small steps that close the tidying of regions.
#include <vector>

#include "engine/decomp/cell_map.h"

namespace tevk {

struct BlockingPage;

/// Joins single lines side by side; answers how many joins were made.
int join_single_line_regions(BlockingPage& page);
void join_box_contents(BlockingPage& page);

/// What kinds of regions cover each cell of the page.
struct RegionMap {
  std::vector<uint8_t> bytes;
  CellMap cells;
};
RegionMap build_region_map(const BlockingPage& page);
void show_region_map(const RegionMap& map);
/// Takes small text inside graphics for noise, on the map as well.
void demote_text_in_graphics(BlockingPage& page, const RegionMap& map);

void drop_small_text_regions(BlockingPage& page, int min_characters);
/// Obeys the page's largest number of lines.
void split_regions_by_line_count(BlockingPage& page);
void split_regions_at_graphic_edges(BlockingPage& page);

}  // namespace tevk
