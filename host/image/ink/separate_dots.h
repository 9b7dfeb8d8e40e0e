#pragma once
#include "host/image/image.h"

namespace tevk {

/// Makes strokes of the dots that needles print, where they don't touch. Leaves any other page as it is, and answers
/// false.
bool join_separate_dots(CImage& ink);

}  // namespace tevk
