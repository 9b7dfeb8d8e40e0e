#pragma once
#include "host/base/geometry.h"
#include "host/image/image.h"

namespace tevk {

/// Whether nothing stands there but a square frame, as for a check mark. Its sides look like letters.
bool is_empty_box(const CImage& ink, const I2BOX& box);

}  // namespace tevk
