#pragma once
#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;

/// Drops the outlines that only show where a user's zone of several rectangles ends; what they hold moves up.
void dissolve_zone_outlines(DLIST<POLY_BASE>& tree, const PIXELS& image, int page_colour);

}  // namespace tevk
