#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
struct BlockingPage;

/// Whether the page's text runs from top to bottom. The regions get the lines of the upright layout.
bool auto_orient(BlockingPage& page);

/// Tells regions with text from those of narrow marks.
void screen_narrow_components(const ISLIST<POLY_REGN>& regions, bool textual_pdf);
/// Counts the kinds of groups in each region, by which noise is told from text.
void region_component_census(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
