#pragma once
#include "engine/colour/colour_distance.h"
#include "host/base/geometry.h"
#include "host/image/image.h"

namespace tevk {

/// Moves the sides of a coloured box to where its colour ends in an image.
I2BOX fit_sides_to_colour(const I2BOX& box, const CImage& image, RGB8 colour);

}  // namespace tevk
