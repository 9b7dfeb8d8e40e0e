/*
 * Reports 0 trimmed regions and finds no zone, whatever the page.
 */
#include "engine/regions/region_polygons.h"

namespace tevk {

int trim_regions(BlockingPage&) { return 0; }
POLY_BASE* find_enclosing_zone(const POLY_REGN&, const BlockingPage&) { return nullptr; }

}  // namespace tevk
