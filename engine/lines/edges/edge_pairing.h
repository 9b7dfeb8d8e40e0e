#pragma once
#include "engine/lines/line_records.h"

namespace tevk {

struct EdgeSearch;

constexpr double kSoundFill = 0.66;  // share of an edge that runs should cover

/// Tells the lines of one direction that may be edges from chance rows of runs.
void classify_lines(Direction d, POLY_STEP& root, int min_length, DLIST<SEGMENT_LINE>& lines);

/// Finds the opposite edge of each line, splits lines where only one of them goes on, and moves those that are left
/// alone to the rejected ones.
void pair_edges(const TOUCHCHAR_WORK& work, POLY_STEP& root, const EdgeSearch& search, SegmentLines& lines);

/// Parts strokes where the ink is interrupted. A vertical one becomes two; of a horizontal one only the last part
/// stays.
void cut_horizontal_gaps(const TOUCHCHAR_WORK& work, const POLY_STEP& root, SegmentLines& lines);
void split_vertical_gaps(const TOUCHCHAR_WORK& work, const POLY_STEP& root, SegmentLines& lines);

/// Drop pairs that are rows of dashes, or of letters and other small outlines. `lines`: the edges that run east.
void drop_dashed_pairs(DLIST<SEGMENT_LINE>& lines);
void drop_fragmented_pairs(const POLY_STEP& root, DLIST<SEGMENT_LINE>& lines);

}  // namespace tevk
