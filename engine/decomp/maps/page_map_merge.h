#pragma once
#include "engine/decomp/cell_map.h"

namespace tevk {

class POLY_REGN;

/// When the page's separators are merged into a region's map.
enum class MergeStage { before_text, after_nontext };
void merge_page_separators(const CellMap& separators, const POLY_REGN& region, const RegionMaps& maps,
                           MergeStage stage);

/// Makes vector outlines of the map's picture cells and hangs them below the region.
void outlines_from_nontext_cells(POLY_REGN& region, const RegionMaps& maps);

}  // namespace tevk
