#pragma once
// Separates ink from paper.
#include "host/image/cell_values.h"
#include "host/image/image.h"

namespace tevk {

/// Follows uneven light, tinted boxes and stains. Takes any image; a 1-bit one is copied.
CImage binarise(const CImage& page);

// Its two steps.
/// Without printed dots, and with letters that differ from their ground in colour only.
CImage grey_for_reading(const CImage& image);
CImage binarise_grey(const CImage& grey);
/// Finds the ink of some blocks of kDotBlock pixels a side; the others stay white.
CImage binarise_blocks(const CImage& grey, const CellValues& blocks);

/// One threshold for the whole image, where it separates two groups of grey values best.
CImage binarise_globally(const CImage& image);

}  // namespace tevk
