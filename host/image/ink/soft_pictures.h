#pragma once
#include "host/image/image.h"

namespace tevk {

/// When ink is parted from paper, photographs pass for uneven paper, wholly or in parts, and black bars for dark paper.
/// Blackens them, so that they are pictures for who looks at the ink. Print on them stays as it is.
void blacken_soft_pictures(CImage& ink, const CImage& grey);

}  // namespace tevk
