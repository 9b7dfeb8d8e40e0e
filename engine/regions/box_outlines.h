#pragma once
// Outlines of graphics and the like from their lines. The iterator stands on the region in the page's list; new regions
// enter the list there.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Makes regions of tall chains of thin boxes, and cuts off what sticks out of a column.
void split_thin_strips_and_wings(POLY_REGN& region, ISLIST_ITERATOR<POLY_REGN>& place);
/// Cuts the boxes back where text covers them.
void trim_boxes_by_text_siblings(POLY_REGN& region, ISLIST_ITERATOR<POLY_REGN>& place);
/// Draws the outline and takes it out of every region beside it. When that replaces the region, the iterator then
/// stands on what followed it in the list.
void resolve_box_region_overlaps(POLY_REGN* region, ISLIST_ITERATOR<POLY_REGN>& place);

}  // namespace tevk
