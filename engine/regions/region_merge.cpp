/*
 * Leaves the regions as they are, and the split returns null.
 */
#include "engine/regions/region_merge.h"

namespace tevk {

void merge_regions(BlockingPage&, POLY_REGN&, POLY_REGN*) {}
POLY_REGN* split_region_at_widest_gap(POLY_REGN&, TEXT_LINE&, const TEXT_LINE&, double) { return nullptr; }

}  // namespace tevk
