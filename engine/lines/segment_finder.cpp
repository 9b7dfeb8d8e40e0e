/*
 * Finds no segments: the list of lines is left as it came.
 */
#include "engine/lines/segment_finder.h"

namespace tevk {

void find_line_segments(TOUCHCHAR_WORK&, POLY_STEP&, const EdgeSearch&, SegmentLines&) {}

}  // namespace tevk
