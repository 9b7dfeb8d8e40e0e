#pragma once
#include "engine/lines/line_records.h"

namespace tevk {

/// Joins runs of one direction to lines: the segments when there are some, otherwise the lines further among
/// themselves. `distance` is how far apart across the direction they may lie.
void cluster_segments(Direction d, double distance, DLIST<LINE_SEGMENT>& segments, DLIST<SEGMENT_LINE>& lines,
                      int resolution);

/// Drops end segments that bend away from their line.
void trim_crooked_ends(Direction d, DLIST<SEGMENT_LINE>& lines);

}  // namespace tevk
