#pragma once
// Which way up the print of a page stands, as far as the shape of its ink tells.
#include <span>
#include <vector>

#include "host/image/image.h"
#include "host/image/shapes/ink_parts.h"

namespace tevk {

/// Which turns the print may need besides: only its letters tell.
enum class PrintDoubt {
  none,
  upside_down,  // lines lie right, but may stand on their head
  any,          // there is hardly any print
};

struct PrintDirection {
  int quarter_turns = 0;  // clockwise, to bring the print upright
  PrintDoubt doubt = PrintDoubt::none;
  double tilt = 0;  // radians clockwise: lines lie askew, and tell the rest once they run along rows or columns
};

PrintDirection print_direction(const CImage& ink);
PrintDirection print_direction(std::span<const InkPart> parts);

/// Whether upright letters, black or white ones, stand side by side on lines.
bool has_lines_of_print(const CImage& ink);

/// Whether the print of a page is white, and nearly all around it black.
bool is_negative(const CImage& ink);

/// Boxes of what may be letters, whichever way they stand.
std::vector<tagRECT> find_letters(const CImage& ink);

}  // namespace tevk
