#pragma once
#include "engine/sisits/glyph_types.h"

namespace tevk {

class PIXELS;

/// Takes a 1-bit image over, halved until it has less than 64 rows and columns. Whether there is ink in it, and neither
/// side so long that the other would vanish.
bool sisits_glyph_from_pixels(const PIXELS& image, SISITS_GLYPH& glyph);

}  // namespace tevk
