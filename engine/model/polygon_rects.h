#pragma once
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

class POLY_VECT;

/// Rectangles that cover what the outline encloses. None when the outline isn't sound.
std::vector<tagRECT> polygon_to_rects(const POLY_VECT& outline);

}  // namespace tevk
