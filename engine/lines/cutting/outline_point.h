#pragma once
#include "host/base/geometry.h"

namespace tevk {

class POLY_STEP;

/// A point on the ink in the middle of an outline's height; the box centre for flat outlines.
I2COORD outline_mid_height_point(const POLY_STEP& outline);

}  // namespace tevk
