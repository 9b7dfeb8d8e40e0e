#pragma once
#include "host/image/image.h"

namespace tevk {

/// Smooths a grey or colour image. `size` is the odd number of pixels that are weighted along each axis,
/// `spread` the standard deviation of the weights in pixels.
CImage Gauss(const CImage& image, int size, double spread);

}  // namespace tevk
