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
/// The same of the paper: holes of letters, and all that lies around these.
std::vector<InkPart> find_paper_parts(const CImage& ink);

/// Leaves the parts that hold some ink of another image of the same size.
CImage parts_with_marks(CImage ink, const CImage& marks);

}  // namespace tevk
