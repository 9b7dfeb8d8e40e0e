#pragma once
// Whether the ink below a page line is that of a line.
#include <vector>

#include "engine/lines/voting/line_equation.h"
#include "host/image/image.h"

namespace tevk {

/// Where another line crosses a line.
struct LineCrossing {
  I2COORD point;
  int width;  // of the other line
};

enum class LineEnd { start, end };

struct CrossedLine {
  const RLINE& line;
  const LineEquation& equation;
  const std::vector<LineCrossing>& crossings;
};

/// Whether the line is drawn in its own width on the far side of the crossing, but not between the crossing and the
/// end.
bool is_drawn_only_beyond(const CImage& image, const CrossedLine& line, Axis axis, int crossing, LineEnd end);

}  // namespace tevk
