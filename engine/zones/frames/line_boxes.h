#pragma once
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

class CPage;

/// Boxes that the page's lines draw: these meet at the corners and go no further. Parts of the sides may lack.
std::vector<tagRECT> find_line_boxes(const CPage& page);

/// Whether a border was printed as dots or dashes. Frames can't tell: such a border stays four lines.
bool has_broken_border(const tagRECT& box, const CPage& page);

/// Whether two boxes are one but for the thickness of its border, or the gap in a double one.
bool share_border(const tagRECT& a, const tagRECT& b, const CPage& page);

}  // namespace tevk
