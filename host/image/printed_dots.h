#pragma once
#include "host/image/image.h"

namespace tevk {

/// Shaded and coloured grounds are printed as fine dots. Smooths them away, wherever a grey image has any, so that the
/// letters on them stand on an even ground.
void smooth_printed_dots(CImage& grey);

}  // namespace tevk
