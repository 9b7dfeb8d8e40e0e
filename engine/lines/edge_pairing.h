#pragma once
#include "engine/lines/line_records.h"

namespace tevk {

struct EdgeSearch;

/// Tells the lines of one direction that may be edges from chance rows of runs.
void classify_lines(Direction d, POLY_STEP& root, int min_length, DLIST<SEGMENT_LINE>& lines);

/// Finds the opposite edge of each line, splits lines where only one of them goes on, and moves those that are left
/// alone to the rejected ones.
void pair_edges(const TOUCHCHAR_WORK& work, POLY_STEP& root, const EdgeSearch& search, SegmentLines& lines);

}  // namespace tevk
