#pragma once
#include "engine/csel/accents/accent_measures.h"

namespace tevk {

/// The one of the possible accents (AccentFlag bits) that the measures speak for; 0 when none of them can be.
uint8_t decide_accent(const AccentZone& zone, const AccentMeasures& measures, uint8_t possible);

}  // namespace tevk
