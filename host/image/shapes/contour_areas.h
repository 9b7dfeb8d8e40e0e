#pragma once
#include "host/image/shapes/contour.h"

namespace tevk {

/// Traces every area of one value in an 8-bit image, cut at the box; areas hang together over sides.
/// A hole holds the areas that fill it. The value of an area is that of the pixel above its start.
CONTOUR_TREE trace_areas(const PIXELS& image, const I2BOX& box);

}  // namespace tevk
