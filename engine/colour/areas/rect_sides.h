#pragma once
#include "engine/model/outlines/vector_outline.h"

namespace tevk {

/// Where a rectangle with rough sides means to lie.
I2BOX fit_rect_sides(const POLY_VECT& outline);

}  // namespace tevk
