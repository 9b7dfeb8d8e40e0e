#pragma once
// Tells small letters from marks of the usual size.
#include "engine/csel/csel_types.h"

namespace tevk {

class CHAR_RESULT;

/// 1200 / resolution, as far as the glyph's line bears it out: pages claim resolutions that aren't theirs.
int credible_scale(const CSEL_GLYPH& glyph, int scale);

/// Whether the line is so low that marks of half the usual size are to be expected.
bool glyph_is_small(const CSEL_GLYPH& glyph, int scale);

/// Decides between what the glyph is among marks of the usual size and what it is among those of half the size. The
/// result, if there is one, tells how the glyph lies on its line.
const CSEL_LIST& choose_split_half(const CSEL_LIST& usual_size, const CSEL_LIST& half_size, const CSEL_GLYPH& glyph,
                                   const CHAR_RESULT* result);

}  // namespace tevk
