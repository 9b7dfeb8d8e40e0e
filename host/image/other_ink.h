#pragma once
#include "host/image/image.h"

namespace tevk {

/// The ink of a colour or grey scan by another rule than `ink`, which it was read on, in the size of that: what is
/// misread in one may be read in the other. The scan may be smaller or larger.
CImage other_ink(const CImage& scan, const CImage& ink);

}  // namespace tevk
