#include "engine/csel/dot_comma.h"

namespace tevk {

uint16_t csel_dot_comma(const CSEL_GLYPH&, const GlyphZones&) { return 0; }

}  // namespace tevk
