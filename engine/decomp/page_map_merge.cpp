/*
 * Gives both functions empty bodies, so calls leave region and maps unchanged.
 */
#include "engine/decomp/page_map_merge.h"

namespace tevk {

void merge_page_separators(const CellMap&, const POLY_REGN&, const RegionMaps&, MergeStage) {}
void outlines_from_nontext_cells(POLY_REGN&, const RegionMaps&) {}

}  // namespace tevk
