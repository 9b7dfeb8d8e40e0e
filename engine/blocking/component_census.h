#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Tells how much each region has to say on the page's orientation: narrow letters and signs say little.
void screen_narrow_components(const ISLIST<POLY_REGN>& regions, bool textual_pdf);
/// Smooths the outlines of regions whose groups are ragged.
void region_component_census(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
