#include "engine/recog/fonts/font_gap_stats.h"

namespace tevk {

void collect_font_spacing_stats(const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
