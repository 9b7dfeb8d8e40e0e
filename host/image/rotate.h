#pragma once
#include "host/image/image.h"

namespace tevk {

/// Turns an image clockwise by 0 to 3 quarters.
CImage rotated(const CImage& image, int quarter_turns);
/// Turns a grey or colour image clockwise about its centre by any angle, in radians. What lies beside it gets
/// the colour of most of its edge.
CImage tilted(const CImage& image, double angle);
/// How large it is then.
I2COORD tilted_size(I2COORD size, double angle);
/// Left and right change places.
CImage mirrored(const CImage& image);

}  // namespace tevk
