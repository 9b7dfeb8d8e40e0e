/*
 * Takes the regions and leaves the heights of their letters unchanged.
 */
#include "engine/recog/page_fonts.h"

namespace tevk {

void check_letter_heights_vs_fonts(const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
