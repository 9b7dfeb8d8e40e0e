#pragma once
#include "engine/lines/edges/run_tracing.h"

namespace tevk {

/// Finds how much the lines of each band are slanted, from the long runs, and turns all runs to that slope.
void estimate_band_slopes(TOUCHCHAR_WORK& work, const I2BOX& area, LineSegments& segments);

/// Places the lines of a direction by the slope of their bands.
void set_line_offsets(const TOUCHCHAR_WORK& work, Direction d, DLIST<SEGMENT_LINE>& lines);

}  // namespace tevk
