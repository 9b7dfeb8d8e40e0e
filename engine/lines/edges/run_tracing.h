#pragma once
#include <array>

#include "engine/lines/line_records.h"

namespace tevk {

/// Runs by direction.
using LineSegments = std::array<DLIST<LINE_SEGMENT>, 4>;

/// Below this extent a run tells nothing about the slope of the page.
constexpr int kLongRun = 38;  // pixels

/// Appends the straight runs of an outline. Horizontal ones may stray by `tolerance` pixels.
void trace_outline_segments(POLY_STEP& outline, double tolerance, LineSegments& segments);

}  // namespace tevk
