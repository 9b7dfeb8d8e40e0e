#include "engine/pdf/parse/page_colour.h"

namespace tevk {

int find_border_colour(const PIXELS&) { return kNoPageColour; }
void apply_page_colour(DLIST<POLY_BASE>&, const PIXELS&, int) {}
void group_aligned_children(DLIST<POLY_BASE>&, const PIXELS&) {}
void reduce_large_outlines(DLIST<POLY_BASE>&, const PIXELS&) {}

}  // namespace tevk
