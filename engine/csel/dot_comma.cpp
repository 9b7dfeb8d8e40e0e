#include "engine/csel/zone_features.h"

namespace tevk {

uint16_t csel_dot_comma(const CSEL_GLYPH&, const CSEL_FEATURES&) { return 0; }

}  // namespace tevk
