#pragma once
#include "engine/model/fonts/font_record.h"
#include "engine/recog/weight_grid.h"

namespace tevk {

/// Sorts the words, in reading order, into as many fonts as they seem to have; most are to be merged later. Every word
/// gets the number of its font in the list, from 1 on.
void build_initial_fonts(const ISLIST<POLY_REGN>& regions, WEIGHT_GRID& grid, DLIST<FONT_RECORD>& fonts);

/// Merges a font into the one before it that is most like it; false when none is.
bool merge_font_into_earlier(FONT_RECORD& font, bool use_outlines, DLIST<FONT_RECORD>& fonts);

}  // namespace tevk
