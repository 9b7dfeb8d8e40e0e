#pragma once
// Graphics that were found in the block map, as part of the outline tree.
#include "host/base/list.h"

namespace tevk {

class CPage;
class PIXELS;
class POLY_BASE;

/// Hangs regions below those of the tree that enclose them, with the outlines that lie in them. Frees the others.
void nest_graphic_regions(DLIST<POLY_BASE>& tree, DLIST<POLY_BASE>& graphics);
/// Hangs regions of the user's zones into the tree, but for those of text and tables.
void add_user_zone_regions(DLIST<POLY_BASE>& tree, const CPage& page);
/// Replaces the small outlines in each graphic region by those of what they cover together.
void unite_graphic_outlines(DLIST<POLY_BASE>& tree);

}  // namespace tevk
