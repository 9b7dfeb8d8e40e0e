#pragma once
#include "host/image/image.h"

namespace tevk {

/// Darkens, in the grey form of a colour image, letters that are about as light as their ground and differ from it in
/// colour only.
void darken_coloured_print(CImage& grey, const CImage& colour);

}  // namespace tevk
