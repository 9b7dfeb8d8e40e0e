#pragma once
// Page lines as straight lines of the plane.
#include <optional>

#include "engine/lines/page/line_course.h"
#include "host/base/geometry.h"

namespace tevk {

/// y = slope * x + offset, or x = offset for an upright line.
struct LineEquation {
  double slope = 0;
  double offset = 0;
  bool upright = false;
};

LineEquation equation_of(const RLINE& line);

/// The nearest pixel to where the lines cross when they are long enough; none for parallel ones.
std::optional<I2COORD> crossing_of(const LineEquation& a, const LineEquation& b);

/// How far to the side of the axis the line lies at a place along it.
double side_at(const RLINE& line, const LineEquation& equation, Axis axis, double along);

/// Whether the point lies in the box of the line's ends, or a pixel beside it.
bool is_near_line(const RLINE& line, I2COORD point);

}  // namespace tevk
