#pragma once
#include "engine/model/outlines/vector_outline.h"

namespace tevk {

/// Whether an area is a rectangle, up to small dents and slanted sides. Dents of a rectangle are straightened.
bool check_rectangle(POLY_VECT& outline);

/// Whether it is one without its thin parts, which then go.
bool check_trimmed_rectangle(POLY_VECT& outline, int resolution);

}  // namespace tevk
