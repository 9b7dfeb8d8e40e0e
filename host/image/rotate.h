#pragma once
#include "host/image/image.h"

namespace tevk {

/// Turns an image clockwise by 0 to 3 quarters.
CImage rotated(const CImage& image, int quarter_turns);
/// Left and right change places.
CImage mirrored(const CImage& image);

}  // namespace tevk
