#pragma once
// The iterator stands on the region in the page's list; new regions enter the list there.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Makes regions of tall chains of thin boxes, and cuts off what sticks out of a column.
void split_thin_strips_and_wings(ISLIST_ITERATOR<POLY_REGN>& place);
/// Cuts the boxes back where text covers them. A region that loses all of them becomes noise.
void trim_boxes_by_text_siblings(ISLIST_ITERATOR<POLY_REGN>& place);

}  // namespace tevk
