#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
struct BlockingPage;

/// Whether the page's text runs from top to bottom. The regions get the lines of the upright layout.
bool auto_orient(BlockingPage& page);

/// Tells how much each region has to say on the page's orientation: narrow letters and signs say little.
void screen_narrow_components(const ISLIST<POLY_REGN>& regions, bool textual_pdf);
/// Smooths the outlines of regions whose groups are ragged.
void region_component_census(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
