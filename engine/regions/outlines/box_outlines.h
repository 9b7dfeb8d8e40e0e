#pragma once
// Outlines of graphics and the like from their lines, which are boxes round their content. The iterator stands on the
// region in the page's list; new regions enter the list there.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
class TEXT_LINE;

/// Makes regions of tall chains of thin boxes, and cuts off what sticks out of a column.
void split_thin_strips_and_wings(ISLIST_ITERATOR<POLY_REGN>& place);
/// Cuts the boxes back where text covers them. A region that loses all of them becomes noise.
void trim_boxes_by_text_siblings(ISLIST_ITERATOR<POLY_REGN>& place);
/// Draws the outline and takes what stands beside the region out of it. When it falls apart, the region becomes the
/// largest piece.
void resolve_box_region_overlaps(ISLIST_ITERATOR<POLY_REGN>& place);

/// Makes a region of each run of boxes but the largest, which the region keeps with all content that fits in no run.
void split_box_runs(POLY_REGN& region, ISLIST_ITERATOR<POLY_REGN>& place);
/// Makes a region of the same type from some of its boxes, beside it in the tree.
POLY_REGN& add_part_beside(POLY_REGN& region, DLIST<TEXT_LINE>& boxes);

/// Moves the horizontal edges of a region's outline to its content.
void tighten_outline_to_children(POLY_REGN& region);

}  // namespace tevk
