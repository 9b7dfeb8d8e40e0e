#pragma once
// Where straight lines meet each other and rectangles.
#include <optional>

#include "host/base/geometry.h"

namespace tevk {

struct Segment {
  int x1 = 0;
  int y1 = 0;
  int x2 = 0;
  int y2 = 0;
};

/// The nearest pixel to where they cross; none for parallel ones.
std::optional<I2COORD> segment_intersection(const Segment& a, const Segment& b);

/// Whether a point of the segment lies in the rectangle or on one of its sides.
bool line_touches_rect(const Segment& line, const tagRECT& rect);

}  // namespace tevk
