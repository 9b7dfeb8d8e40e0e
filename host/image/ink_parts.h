#pragma once
// Connected ink: pixels that hang together over sides and corners.
#include <vector>

#include "host/image/image.h"

namespace tevk {

struct InkPart {
  tagRECT box;
  int pixels = 0;
};

/// All parts, from top to bottom by their first pixel.
std::vector<InkPart> find_ink_parts(const CImage& ink);

/// Removes specks. Levels 1 to 3 take parts of 1, 4 and 9 pixels at most.
void Despeckle(CImage& ink, int level);

}  // namespace tevk
