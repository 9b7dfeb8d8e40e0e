#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// What lies in the letter's box; paper beyond the image's edges.
PIXELS letter_pixels(const FCON_LETTER& letter, const CImage& image);

/// Finds slant, face form and shape word of each ring's first letter, and gives them to the others, which look the
/// same.
void measure_letter_shapes(FCON_STATE& state, std::span<const LetterRing> rings);

}  // namespace tevk
