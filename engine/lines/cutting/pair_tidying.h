#pragma once
// Brings the segments of a line and its opposite edge into a form that the outline can be cut by.
#include "engine/lines/line_records.h"

namespace tevk {

/// Snaps the segments' ends to the outline and fills the gaps between them with runs of the same outlines.
void tidy_line_segments(const TOUCHCHAR_WORK& work, Direction d, SEGMENT_LINE& line, POLY_STEP& root);
/// Drops segments beside the line.
void prune_segments_across(const TOUCHCHAR_WORK& work, Direction d, SEGMENT_LINE& line);
/// Drops segments without a counterpart on the opposite edge.
void prune_segments_along(Direction d, SEGMENT_LINE& line);
/// Joins segments that follow each other on an outline, on both edges.
void merge_segment_lines(SEGMENT_LINE& line);

}  // namespace tevk
