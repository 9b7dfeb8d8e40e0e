#pragma once
// Steps on the outlines of a colour image before they are parsed.
#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;

constexpr int kNoPageColour = 256;

/// The palette index of most of the page's border; kNoPageColour when it has no such colour.
int find_border_colour(const PIXELS& image);
/// Drops outlines that are nothing but the page's own colour.
void apply_page_colour(DLIST<POLY_BASE>& tree, const PIXELS& image, int page_colour);

/// Groups bars that stand in a row, as the pieces of a drawn letter or rule do.
void group_aligned_children(DLIST<POLY_BASE>& tree, const PIXELS& image);
/// Lets outlines with many specks in them count as one.
void reduce_large_outlines(DLIST<POLY_BASE>& tree, const PIXELS& image);

}  // namespace tevk
