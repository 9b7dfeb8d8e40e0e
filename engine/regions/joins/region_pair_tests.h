#pragma once
// What decides whether two text regions belong together.
#include "host/base/list.h"

namespace tevk {

class CLUMP;
class POLY_REGN;
struct I2BOX;

/// Whether the places of two regions in the outline tree let them be joined.
bool regions_may_join(const POLY_REGN& a, const POLY_REGN& b);
/// Whether a horizontal rule runs over the columns of a text and out of them at a side.
bool rule_outruns_text(const CLUMP& rule, const I2BOX& text);
/// How far the text lines of two regions are apart sideways, in pixels; 32767 for regions without lines.
int region_line_gap(const POLY_REGN& a, const POLY_REGN& b);
/// The wide region that a narrow one belongs to, on its right; null for none.
POLY_REGN* right_neighbour_region(const POLY_REGN& region, const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
