#include "engine/sisits/glyph_transforms.h"

namespace tevk {

void glyph_transpose(SISITS_GLYPH&, const SISITS_GLYPH&) {}
void glyph_transpose_or(SISITS_GLYPH&, const SISITS_GLYPH&) {}
int glyph_trim(SISITS_GLYPH&, const SISITS_GLYPH&) { return 0; }
void glyph_crop(SISITS_GLYPH&, const SISITS_GLYPH&, const GlyphWindow&) {}
int glyph_shrink_to_64(SISITS_GLYPH&, const SISITS_GLYPH&) { return 0; }
int glyph_halve_width(uint8_t*, int bytes, int) { return bytes; }
int glyph_shear_64(SISITS_GLYPH&, const SISITS_GLYPH&, int) { return 0; }
void glyph_ink_stats(SISITS_GLYPH&) {}

}  // namespace tevk
