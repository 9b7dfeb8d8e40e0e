#pragma once
#include "host/image/image.h"

namespace tevk {

/// Programs enlarge coarse scans by repeating their pixels: gives such a scan of grey or colours back its own size and
/// resolution, any other as it is. Then it can be enlarged with smooth edges.
CImage without_repeated_pixels(CImage scan);

}  // namespace tevk
