#pragma once
#include "host/image/image.h"

namespace tevk {

/// Grey letters are printed as dots, and a scanner in black and white leaves rows of teeth of their strokes. Joins the
/// teeth where an image of grey or 1 bit has any.
void mend_ragged_print(CImage& scan);

}  // namespace tevk
