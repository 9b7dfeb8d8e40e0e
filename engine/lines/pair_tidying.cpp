/*
 * Both calls return at once and leave segment lines and outline unchanged.
 */
#include "engine/lines/pair_tidying.h"

namespace tevk {

void tidy_line_segments(const TOUCHCHAR_WORK&, Direction, SEGMENT_LINE&, POLY_STEP&) {}
void merge_segment_lines(const TOUCHCHAR_WORK&, SEGMENT_LINE&) {}

}  // namespace tevk
