#include "engine/csel/zone_features.h"

namespace tevk {

std::array<uint32_t, kZoneCount> csel_zone_features(const CSEL_GLYPH&) { return {}; }
std::array<uint8_t, kZoneCount> csel_norm_features(const std::array<uint32_t, kZoneCount>&) { return {}; }
uint8_t csel_aspect_value(int, int) { return 0; }
uint8_t csel_discriminant_class(const CSEL_FEATURES&) { return 0; }

}  // namespace tevk
