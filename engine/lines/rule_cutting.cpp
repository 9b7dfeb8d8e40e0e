/*
 * Gives empty results for cuts at rule lines: no outlines from either cutting function and a null
 * clump, with the arguments left as they were.
 */
#include "engine/lines/rule_cutting.h"

#include "engine/model/outlines/clump.h"

namespace tevk {

DLIST<POLY_BASE> cut_outlines_at_segments(const TOUCHCHAR_WORK&, POLY_STEP&, SEGMENT_LINE&, Direction) { return {}; }
std::unique_ptr<CLUMP> make_line_clump(const TOUCHCHAR_WORK&, const SEGMENT_LINE&, const DLIST<POLY_BASE>&) {
  return nullptr;
}
CutOutlines chsegs(const TOUCHCHAR_WORK&, DLIST<SEGMENT_LINE>&, Direction, POLY_STEP&) { return {}; }

}  // namespace tevk
