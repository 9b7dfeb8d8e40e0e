#pragma once
#include <cstdint>

#include "engine/csel/csel_types.h"

namespace tevk {

/// '.', ',' or 0 when neither is clearly likelier.
uint16_t csel_dot_comma(const CSEL_GLYPH& glyph, const GlyphZones& zones);

}  // namespace tevk
