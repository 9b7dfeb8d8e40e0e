#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Whether most of a region's groups, and at least so many, are letters or digits, judged by what was recognised or by
/// shape.
bool region_mostly_alnum(const POLY_REGN& region, int min_groups, bool by_shape);

/// How much of a region is figures: the share of the members that may be one, as "o" and "l" may, less that of signs
/// that end a phrase.
double numeric_share(const POLY_REGN& region);

/// Tells how much each region has to say on the page's orientation: narrow letters and signs look alike in both
/// layouts. The letters of a textual PDF are known.
void screen_narrow_components(const ISLIST<POLY_REGN>& regions, bool textual_pdf);

}  // namespace tevk
