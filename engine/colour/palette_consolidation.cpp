#include "engine/colour/palette_consolidation.h"

namespace tevk {

ConsolidatedColours color_cons_image(const PIXELS&, int, PIXELS&, RgbPalette&, int) { return {}; }
int color_cons_palette(std::span<objcolor>, RgbPalette&, int) { return 0; }

}  // namespace tevk
