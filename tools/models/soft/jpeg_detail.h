#pragma once
#include "host/image/image.h"

namespace tevk {

/// Leaves of a grey image what a JPEG file of such a quality, 1 to 100, keeps.
void lose_jpeg_detail(CImage& grey, int quality);

}  // namespace tevk
