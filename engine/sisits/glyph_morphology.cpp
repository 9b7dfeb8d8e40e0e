#include "engine/sisits/glyph_transforms.h"

namespace tevk {

int glyph_erode(SISITS_GLYPH&, const SISITS_GLYPH&) { return 0; }
int glyph_dilate(SISITS_GLYPH&, const SISITS_GLYPH&) { return 0; }

}  // namespace tevk
