#pragma once
// The iterator stands on the region in the page's list; new regions enter the list there.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
class TEXT_LINE;

/// Makes a region of each run of boxes but the largest, which the region keeps with all content that fits in no run.
void split_box_runs(POLY_REGN& region, ISLIST_ITERATOR<POLY_REGN>& place);
/// Makes a region of the same type from some of its boxes, beside it in the tree.
POLY_REGN& add_part_beside(POLY_REGN& region, DLIST<TEXT_LINE>& boxes);

}  // namespace tevk
