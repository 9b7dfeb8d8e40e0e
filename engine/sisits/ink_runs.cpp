#include "engine/sisits/shape_measures.h"

namespace tevk {

void glyph_row_crossings(SISITS_GLYPH&) {}
CROSSING_PROFILE row_crossings_in_window(const SISITS_GLYPH&, const GlyphWindow&) { return {}; }
CROSSING_PROFILE glyph_row_crossings_to(const SISITS_GLYPH&) { return {}; }
void bin_distribution(CROSSING_PROFILE&, NumberSpan, int) {}
int direction_signature(const CROSSING_PROFILE&, int) { return -1; }

}  // namespace tevk
