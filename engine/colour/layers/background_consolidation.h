#pragma once
#include "host/image/image.h"

namespace tevk {

enum class Flattening {
  dominant = 0,      // the colour that takes nearly all of the background, or white when that is frequent
  two_colours = 2,   // two that share it as well, and what dominates beside white
  always_white = 3,  // white wherever dark parts could be kept out of it
};

/// A copy of a page's background in which a colour that dominates it is the same everywhere. `merge_limit` is how many
/// colours may become one at a time.
CImage consolidate_background(const CImage& background, Flattening method, int merge_limit);

/// The same without a look at dark parts. With `two_colours`, what dominates is flat in any case, and a second colour
/// where neither does.
CImage consolidate_background_simple(const CImage& background, bool two_colours, int merge_limit);

/// A copy in which all that is nearly white has its mean colour, when that is most of the background.
CImage unify_white_background(const CImage& background);

}  // namespace tevk
