#pragma once
#include "host/image/image.h"

namespace tevk {

/// Smooths a grey or colour image. `size` is the odd number of pixels that are weighted along each axis,
/// `spread` the standard deviation of the weights in pixels. Between the axes, levels are kept in steps of 1 /
/// `fineness`.
CImage Gauss(const CImage& image, int size, double spread, int fineness = 1000);

}  // namespace tevk
