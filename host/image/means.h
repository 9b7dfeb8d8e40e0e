#pragma once
#include "host/image/image.h"

namespace tevk {

/// The mean light around each pixel of a grey image: what is near weighs more, and 8 pixels away nothing. Much faster
/// than a Gauss spread of 3.2 pixels, which is nearly the same.
CImage means_around(const CImage& grey);

}  // namespace tevk
