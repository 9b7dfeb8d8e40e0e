#pragma once
// The colour of a page's paper, which is no area of its own.
#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;

constexpr int kNoPageColour = 256;

/// The palette index of most of the page's border; kNoPageColour when it has no such colour.
int find_border_colour(const PIXELS& image);
/// Drops the outlines at the page's edges that are nothing but paper; what lies on them moves up.
void apply_page_colour(DLIST<POLY_BASE>& tree, const PIXELS& image, int page_colour);

}  // namespace tevk
