#pragma once
// Filters for indexed images: what is too small to be an area goes.
#include "host/image/image.h"

namespace tevk {

/// Closes stripes of up to three pixels between areas of one colour: hairlines, and borders that scanning blurred.
void bridge_thin_gaps(CImage& indexed);

/// Gives each pixel the colour that most around it have.
void mode_filter3x3(CImage& indexed);

}  // namespace tevk
