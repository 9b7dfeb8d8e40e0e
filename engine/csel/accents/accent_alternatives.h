#pragma once
#include "engine/csel/csel_types.h"

namespace tevk {

/// Gives the listed letters the accents that the glyph has.
void csel_accent_alternatives(const CSEL_GLYPH& glyph, CSEL_LIST& list, int language);

}  // namespace tevk
