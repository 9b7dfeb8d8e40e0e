#pragma once
// The iterator stands on the region in the page's list; new regions enter the list there.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Draws the outline and takes what stands beside the region out of it. When it falls apart, the region becomes the
/// largest piece.
void resolve_box_region_overlaps(ISLIST_ITERATOR<POLY_REGN>& place);

}  // namespace tevk
