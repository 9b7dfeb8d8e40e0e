#pragma once
#include "tools/models/printing/printed_page.h"

namespace tevk {

enum class PoorScans {
  soft,  // coarse, blurred, faint or grainy
  all,   // those, and such of which strokes are too thin or too thick, and copies of copies
};

/// A page as `set_page` makes it, from a poor scan. It comes in the ink that the engine finds there, and in its size;
/// without letters when it isn't taken for upright.
PrintedPage scan_poorly(const PrintedPage& page, PoorScans kinds, Random& random);

}  // namespace tevk
