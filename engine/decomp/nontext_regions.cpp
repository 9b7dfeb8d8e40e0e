#include "engine/decomp/nontext_regions.h"

namespace tevk {

void extract_map_regions(const DecompositionRun&, POLY_REGN&, DLIST<CHAR_GROUP>&, const RegionMaps&) {}
void copy_map_to_regions(const CellMap&, DLIST<POLY_REGN>&) {}
void pdf_nontext_cleanup(POLY_REGN&, const RegionMaps&) {}

}  // namespace tevk
