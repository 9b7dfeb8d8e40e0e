#pragma once
// From the rule lines of the regions to those of the page and of its letters.
#include <vector>

#include "host/base/errors.h"
#include "host/base/geometry.h"
#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CPage;
class POLY_BASE;
class POLY_REGN;

/// Makes the page's lines anew from those of the outline tree and the frames of the regions. When it fails the page
/// keeps the lines it had. Without a palette the lines get no colours.
RECERR VoteLines(CPage& page, const DLIST<POLY_BASE>& tree, const ISLIST<POLY_REGN>& other_regions,
                 const Palette* palette);

/// Underlines letters that have a line below them, and puts leaders in the place of rows of dots and of lines beside
/// text. `keep_partly_underlined` leaves alone runs of text of which only some letters are underlined.
void FindLeaders(CPage& page, const DLIST<POLY_BASE>& tree, bool keep_partly_underlined);

/// The boxes of the horizontal rule lines in the tree.
std::vector<tagRECT> collect_hor_line_rects(const DLIST<POLY_BASE>& tree);

}  // namespace tevk
