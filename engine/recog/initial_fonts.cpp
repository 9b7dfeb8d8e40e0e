/*
 * Starts a page without fonts: list, grid and words stay as they came.
 */
#include "engine/recog/initial_fonts.h"

namespace tevk {

void build_initial_fonts(const ISLIST<POLY_REGN>&, WEIGHT_GRID&, DLIST<FONT_RECORD>&) {}

}  // namespace tevk
