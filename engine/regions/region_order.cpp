/*
 * The call returns at once and leaves the list's order alone.
 */
#include "engine/regions/region_boxes.h"

namespace tevk {

void sort_regions_by_order(const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
