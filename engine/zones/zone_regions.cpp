#include "engine/zones/zone_regions.h"

namespace tevk {

void region_hints_from_zone_type(POLY_REGN&, ZONETYPE) {}
void region_hints_from_zone_flags(POLY_REGN&, uint32_t) {}
void add_zone_region(POLY_REGN*, const ZoneRegion&, DLIST<POLY_BASE>&) {}
void add_zone_region_list(DLIST<POLY_BASE>&, const ZoneRegion&, DLIST<POLY_BASE>&) {}

}  // namespace tevk
