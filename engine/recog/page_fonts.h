#pragma once
// The fonts of a page: words of one size, weight and slant.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Finds the fonts and gives every word one.
void assign_page_fonts(const ISLIST<POLY_REGN>& regions);
/// Takes the readings from letters that are too high or low for their fonts.
void check_letter_heights_vs_fonts(const ISLIST<POLY_REGN>& regions);

/// Measures the gaps between the letters and words of each font.
void collect_font_spacing_stats(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
