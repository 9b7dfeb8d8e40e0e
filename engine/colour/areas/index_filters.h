#pragma once
// Filters for indexed images: what is too small to be an area goes.
#include "host/image/image.h"

namespace tevk {

/// Closes stripes of up to three pixels between areas of one colour: hairlines, and borders that scanning blurred.
void bridge_thin_gaps(CImage& indexed);

/// Gives each pixel the colour that most around it have.
void mode_filter3x3(CImage& indexed);

/// The least value in each window of 3 x 3 pixels. The outermost pixels stay 0, here and in the next one.
CImage min_filter3x3(const CImage& image);
/// How much the four neighbours of each pixel lie above it, summed up; 0 where they lie below. Only the low 8 bits are
/// kept.
CImage laplace_filter4(const CImage& image);

}  // namespace tevk
