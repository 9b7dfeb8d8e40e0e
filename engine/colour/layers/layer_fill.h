#pragma once
#include "host/image/image.h"

namespace tevk {

/// Gives the pixels of a grey or colour image that aren't set in `known` the mean colour of those beside them, in one
/// sweep from top to bottom, every other row from right to left.
void fill_unknown_pixels(CImage& image, CImage& known);

}  // namespace tevk
