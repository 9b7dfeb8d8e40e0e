#pragma once
#include "engine/model/outlines/vector_outline.h"

namespace tevk {

/// Whether an area is a rectangle, up to small dents and slanted sides. Dents of a rectangle are straightened.
bool check_rectangle(POLY_VECT& outline);

}  // namespace tevk
