#include "engine/decomp/region_edits.h"

#include "engine/decomp/decompose.h"

namespace tevk {

void flatten_undecided_regions(POLY_BASE&, DLIST<CHAR_GROUP>&) {}
void merge_table_text_regions(POLY_REGN&) {}
void demote_text_regions(DLIST<POLY_BASE>&) {}
void mark_line_outlines_in_node(POLY_REGN&, const POLY_BASE&, const RegionMaps&) {}
bool has_text_share(const POLY_REGN&) { return false; }
void retype_small_text_regions(PageRegions, int) {}
void dissolve_page_frames(PageRegions) {}

}  // namespace tevk
