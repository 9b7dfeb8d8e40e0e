#pragma once
// Page lines by an axis, for rules that hold for horizontal and vertical lines alike.
#include <algorithm>
#include <cstdlib>

#include "engine/decomp/cell_map.h"
#include "engine/model/outlines/axis.h"
#include "host/page/page_line.h"

namespace tevk {

/// Where a line starts and ends along the axis, and how far to its side it lies there.
struct LineCourse {
  int from = 0;
  int side_from = 0;
  int to = 0;
  int side_to = 0;

  int length() const { return to - from; }
};

constexpr LineCourse course_of(const RLINE& line, Axis axis) {
  if (axis == Axis::horizontal) return {line.x1, line.y1, line.x2, line.y2};
  return {line.y1, line.x1, line.y2, line.x2};
}

constexpr void set_course(RLINE& line, Axis axis, const LineCourse& course) {
  const bool across = axis == Axis::horizontal;
  line.x1 = across ? course.from : course.side_from;
  line.y1 = across ? course.side_from : course.from;
  line.x2 = across ? course.to : course.side_to;
  line.y2 = across ? course.side_to : course.to;
}

/// Whether a line crosses no marked cell of a map over the page.
inline bool page_line_clear_of_noise(const RLINE& line, const CellMap& noise) {
  const int width = line.x2 - line.x1, height = line.y2 - line.y1;
  const int steps = std::max({std::abs(width), std::abs(height), 1});
  for (int i = 0; i <= steps; ++i) {
    if (noise.at((line.x1 + width * i / steps) / kCellSize, (line.y1 + height * i / steps) / kCellSize)) return false;
  }
  return true;
}

}  // namespace tevk
