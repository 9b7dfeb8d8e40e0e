#pragma once
#include "host/base/geometry.h"

namespace tevk {

class POLY_VECT;

/// Makes a rectangle of an outline that covers nearly the whole page, as a ragged border does. False for a smaller one.
bool fit_page_rectangle(POLY_VECT& outline, I2COORD page_size);

}  // namespace tevk
