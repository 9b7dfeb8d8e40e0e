/*
 * Leaves regions and fonts untouched: the collecting function has an empty body.
 */
#include "engine/recog/page_fonts.h"

namespace tevk {

void collect_font_spacing_stats(const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
