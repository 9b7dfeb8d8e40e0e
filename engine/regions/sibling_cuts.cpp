/*
 * The call returns at once, moving neither region nor iterator.
 */
#include "engine/regions/box_outlines.h"

namespace tevk {

void resolve_box_region_overlaps(POLY_REGN*, ISLIST_ITERATOR<POLY_REGN>&) {}

}  // namespace tevk
