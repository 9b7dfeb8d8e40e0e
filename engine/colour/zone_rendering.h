#pragma once
// Outlines drawn back into a 1-bit image of the page, which starts out white.
#include "host/base/list.h"

namespace tevk {

class CPage;
class PIXELS;
class POLY_BASE;
class POLY_REGN;

/// The characters of a region, in its lines and beside them.
void render_region_groups(const POLY_REGN& region, const PIXELS& image);
/// Every object of the tree that touches a zone with text, except rule lines.
void render_outlines_in_zones(const DLIST<POLY_BASE>& tree, const CPage& page, const PIXELS& image);

}  // namespace tevk
