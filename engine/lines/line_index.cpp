/*
 * Returns an empty list of rectangles, whatever outlines it is given.
 */
#include "engine/lines/page_lines.h"

namespace tevk {

std::vector<tagRECT> collect_hor_line_rects(const DLIST<POLY_BASE>&) { return {}; }

}  // namespace tevk
