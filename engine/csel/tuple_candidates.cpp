#include "engine/csel/zone_features.h"

namespace tevk {

void csel_candidates(CSEL_FEATURES&, const CSEL_GLYPH&) {}

}  // namespace tevk
