#pragma once
// Which way up the print of a page stands, as far as the shape of its ink tells.
#include <initializer_list>
#include <vector>

#include "host/image/image.h"

namespace tevk {

struct PrintDirection {
  /// Clockwise, to bring the print upright.
  int quarter_turns = 0;
  /// Lines lie right after these turns, but it takes reading to tell whether the print stands on its head.
  bool may_be_upside_down = false;
};

PrintDirection print_direction(const CImage& ink);

/// Turns all images of a page so that the print of the first one, its ink, stands upright.
PrintDirection set_upright(std::initializer_list<CImage*> images);

/// Boxes of what follows something of its size along a row, as letters do.
std::vector<tagRECT> letters_in_rows(const CImage& ink);

}  // namespace tevk
