#pragma once
// Regions for the zones that a caller marked.
#include <cstdint>

#include "host/base/list.h"
#include "host/page/zone.h"

namespace tevk {

class POLY_BASE;

/// Tells a region what may be looked for in it, by a page descriptor.
void region_hints_from_zone_flags(POLY_REGN& region, uint32_t descriptor);

struct ZoneRegion {
  ZONETYPE type = WT_FLOW;
  int user_zone = -1;
  int attribute = 0;
};
/// Puts a region below the first one of the list. Zones that may lie in each other (tables, automatic and ignored ones)
/// go below the smallest that holds them, and take the regions that they hold themselves.
void add_zone_region(POLY_REGN* region, const ZoneRegion& zone, DLIST<POLY_BASE>& regions);
/// The same for the pieces of a zone with several rectangles.
void add_zone_region_list(DLIST<POLY_BASE>& pieces, const ZoneRegion& zone, DLIST<POLY_BASE>& regions);

}  // namespace tevk
