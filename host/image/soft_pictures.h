#pragma once
#include "host/image/image.h"

namespace tevk {

/// Soft photographs pass for uneven paper when ink is parted from it, and black bars for dark paper. Blackens them, so
/// that they are pictures for who looks at the ink; print on them stays as it is.
void blacken_soft_pictures(CImage& ink, const CImage& grey);

}  // namespace tevk
