#pragma once
#include "engine/lines/line_records.h"

namespace tevk {

struct EdgeSearch {
  int min_length = 0;                // pixels
  double min_aspect = 0;             // length of a line to its thickness; 0: the tuned value
  SegmentLines* rejected = nullptr;  // gets the edges that make no line
};

/// Finds the edges of rule lines on an outline and its holes.
void find_line_segments(TOUCHCHAR_WORK& work, POLY_STEP& root, const EdgeSearch& search, SegmentLines& lines);

}  // namespace tevk
