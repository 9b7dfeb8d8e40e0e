#include "engine/decomp/segment_search.h"

namespace tevk {

void find_region_segments(const SegmentSearch&, DLIST<POLY_REGN>&, DLIST<CLUMP>&) {}
void find_rotated_region_segments(const SegmentSearch&, DLIST<POLY_REGN>&, DLIST<CLUMP>&) {}
void rotate_map_quarter(const CellMap&, const CellMap&) {}
void unrotate_map_quarter(const CellMap&, const CellMap&) {}

}  // namespace tevk
