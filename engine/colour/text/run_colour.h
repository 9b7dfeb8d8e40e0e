#pragma once
#include "engine/colour/text/foreground.h"

namespace tevk {

struct PAPER_COLOUR {
  RGB8 colour{255, 255, 255};
  bool is_known = false;  // there was enough of it
  bool is_plain = false;  // nearly all of it has this very colour
};

struct RUN_COLOURS {
  RGB8 ink;
  bool has_plain_ink = false;
  PAPER_COLOUR paper;
};

/// Measures the colours of a word.
RUN_COLOURS measure_run(const CForeground& page, const tagRECT& box, bool is_inverse);
/// Measures the ground of a table cell; pictures in it don't count.
PAPER_COLOUR measure_cell(const CForeground& page, const tagRECT& box);

/// Whether more than half of the box is ink.
bool is_dark_box(const CImage& ink, const tagRECT& box);

}  // namespace tevk
