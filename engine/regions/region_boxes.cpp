/*
 * The bodies here do nothing, and box_region_lines answers true whatever lines the region has.
 */
#include "engine/regions/region_boxes.h"

namespace tevk {

void boxup_regions(const BlockingPage&, ISLIST<POLY_REGN>&, ISLIST<POLY_REGN>*) {}
bool box_region_lines(POLY_REGN&, const ISLIST<POLY_REGN>&) { return true; }
void region_single_line(POLY_REGN&) {}
void destroy_region(BlockingPage&, POLY_REGN*) {}

}  // namespace tevk
