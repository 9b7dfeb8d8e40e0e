#pragma once
#include "engine/colour/text/foreground.h"

namespace tevk {

struct RUN_COLOURS {
  RGB8 ink;
  RGB8 paper{255, 255, 255};
  bool knows_paper = false;  // there was enough of it between the letters
  bool has_plain_ink = false;
  bool has_plain_paper = false;
};

/// Measures the colours of a word.
RUN_COLOURS measure_run(const CForeground& page, const tagRECT& box, bool is_inverse);
/// Measures the ground of a table cell; pictures in it don't count.
RUN_COLOURS measure_cell(const CForeground& page, const tagRECT& box);

/// Whether more than half of the box is ink.
bool is_dark_box(const CImage& ink, const tagRECT& box);

}  // namespace tevk
