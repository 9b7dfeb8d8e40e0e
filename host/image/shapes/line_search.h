#pragma once
// Straight strokes that stand upright or lie level in 1-bit images.
#include <limits>
#include <vector>

#include "host/image/image.h"

namespace tevk {

struct LineSearch {
  bool vertical = false;
  int least_length = 1;
  int most_length = std::numeric_limits<int>::max();
  int most_width = std::numeric_limits<int>::max();  // pixels across
};

/// The middle of a stroke, from its first pixel to its last.
struct RECLINE {
  int x1 = 0;
  int y1 = 0;
  int x2 = 0;
  int y2 = 0;
  int width = 0;  // one less than its pixels across
};

std::vector<RECLINE> ImgSearchLine(const CImage& ink, const LineSearch& search);

}  // namespace tevk
