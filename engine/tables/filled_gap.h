#pragma once
#include "host/image/image.h"
#include "host/page/letter.h"

namespace tevk {

/// Whether the gap between two letters of a line holds a word that gave no letters, as its ink tells: no column ends
/// there. Sizes are in pixels.
bool is_filled_gap(const CImage& ink, const LETTER& before, const LETTER& behind, int letter_height, int wide_gap);

}  // namespace tevk
