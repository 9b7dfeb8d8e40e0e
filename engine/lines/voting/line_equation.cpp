/*
 * Turns page lines into equations, intersects them and reads positions off them. Upright lines
 * have no slope, so equation_of marks them and the other functions test that mark before they use
 * the slope.
 */
#include "engine/lines/voting/line_equation.h"

#include <algorithm>

#include "host/base/numbers.h"

namespace tevk {
namespace {

bool is_near(int a, int b, int value) { return std::min(a, b) - 1 <= value && value <= std::max(a, b) + 1; }

bool is_coordinate(double value) { return value >= INT16_MIN && value <= INT16_MAX; }

}  // namespace

LineEquation equation_of(const RLINE& line) {
  // Keeps the slope below from dividing by zero. From (10,20) to (110,30) the slope is 0.1 and the
  // offset 19.
  if (line.x1 == line.x2) return {.offset = static_cast<double>(line.x1), .upright = true};
  const double slope = static_cast<double>(line.y2 - line.y1) / (line.x2 - line.x1);
  return {.slope = slope, .offset = line.y1 - line.x1 * slope};
}

std::optional<I2COORD> crossing_of(const LineEquation& a, const LineEquation& b) {
  if (a.upright && b.upright) return std::nullopt;
  const LineEquation& slanted = a.upright ? b : a;
  double x = 0;
  if (a.upright || b.upright) {
    x = a.upright ? a.offset : b.offset;
  } else {
    if (a.slope == b.slope) return std::nullopt;
    // For y = 0.1x + 19 and a level line at 30, x is (30 - 19) / 0.1 = 110.
    x = (b.offset - a.offset) / (a.slope - b.slope);
  }
  const double y = slanted.slope * x + slanted.offset;
  // Nearly parallel lines may cross far away; a place that doesn't fit 16 bits counts as no
  // crossing.
  if (!is_coordinate(x) || !is_coordinate(y)) return std::nullopt;
  return I2COORD(round_half_away(x), round_half_away(y));
}

double side_at(const RLINE& line, const LineEquation& equation, Axis axis, double along) {
  const bool across = axis == Axis::horizontal;
  // A line square to the axis has no single side at a place, so its first end stands in. This also
  // avoids dividing by a slope of 0.
  if (equation.upright || (!across && equation.slope == 0)) return across ? line.y1 : line.x1;
  return across ? equation.slope * along + equation.offset : (along - equation.offset) / equation.slope;
}

bool is_near_line(const RLINE& line, I2COORD point) {
  return is_near(line.x1, line.x2, point.x) && is_near(line.y1, line.y2, point.y);
}

}  // namespace tevk
