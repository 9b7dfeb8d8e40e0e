/*
 * Leaves the region, its boxes and the page's list unchanged.
 */
#include "engine/regions/box_outlines.h"

namespace tevk {

void split_thin_strips_and_wings(POLY_REGN&, ISLIST_ITERATOR<POLY_REGN>&) {}
void trim_boxes_by_text_siblings(POLY_REGN&, ISLIST_ITERATOR<POLY_REGN>&) {}

}  // namespace tevk
