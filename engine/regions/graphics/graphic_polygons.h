#pragma once
// Outlines of graphics on pages that are parsed as a PDF: they go round the boxes of the region's lines.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
struct BlockingPage;

/// Draws the outline of the graphic that the iterator stands on in the page's other regions, and goes on. A graphic
/// that falls apart becomes a container beside its pieces, which the walk meets at the list's end.
void make_graphic_polygon(BlockingPage& page, ISLIST_ITERATOR<POLY_REGN>& at);

}  // namespace tevk
