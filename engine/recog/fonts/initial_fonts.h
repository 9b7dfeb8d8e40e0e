#pragma once
#include "engine/model/fonts/font_record.h"
#include "engine/recog/fonts/weight_grid.h"

namespace tevk {

/// Sorts the words, in reading order, into as many fonts as they seem to have; most are to be merged later. Every word
/// gets the number of its font in the list, from 1 on, or 0 when its letters don't tell one.
void build_initial_fonts(const ISLIST<POLY_REGN>& regions, WEIGHT_GRID& grid, DLIST<FONT_RECORD>& fonts);

}  // namespace tevk
