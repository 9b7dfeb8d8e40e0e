#pragma once
// Boxes and frames that the page draws, as regions around what stands in them.
#include <cstdint>

#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;

/// The colour index that no box has: what several colours of the page were reduced to.
constexpr int kMixedColour = 255;

/// Makes regions of the large outlines that are clean rectangles of one colour.
void find_box_regions(DLIST<POLY_BASE>& nodes, const PIXELS& image);
/// Drops frames that are drawn just inside a box; what they hold stands in the box itself.
void dissolve_box_frames(DLIST<POLY_BASE>& nodes, const PIXELS& image);

}  // namespace tevk
