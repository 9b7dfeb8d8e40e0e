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

}  // namespace tevk
