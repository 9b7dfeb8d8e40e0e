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

struct AllParts {
  std::vector<InkPart> ink, paper;
};
/// Both at once, which takes less time.
AllParts find_all_parts(const CImage& ink);

/// The parts that hold some ink of another image of the same size.
std::vector<InkPart> find_marked_parts(const CImage& ink, const CImage& marks);
/// Leaves the same parts in the image.
CImage parts_with_marks(CImage ink, const CImage& marks);

/// A part in an image of its own, as large as its box.
struct PartPicture {
  I2COORD place;  // of that image
  CImage ink;
};
/// The same parts one by one, in the order of `find_ink_parts`.
std::vector<PartPicture> pictures_of_parts(const CImage& ink, const CImage& marks);

}  // namespace tevk
