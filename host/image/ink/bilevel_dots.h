#pragma once
#include "host/image/image.h"

namespace tevk {

/// Takes the dots of shaded grounds out of a bilevel image, so that the letters on them stand free.
void remove_printed_dots(CImage& ink);

}  // namespace tevk
