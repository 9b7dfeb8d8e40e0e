#pragma once
#include <vector>

#include "host/image/image.h"

namespace tevk {

/// The letters of one line that runs up or down the page.
struct SideLine {
  tagRECT box;  // with their dots and accents
  std::vector<tagRECT> letters;
};

/// Lines that may be print on its side, as labels of charts and credits of pictures are. Which way their letters stand,
/// and whether they are any, only a reader can tell.
std::vector<SideLine> find_side_lines(const CImage& ink);

}  // namespace tevk
