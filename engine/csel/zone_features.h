#pragma once
// Measures a glyph by the ink in 8 rows and 5 columns.
#include "engine/csel/csel_types.h"

namespace tevk {

/// Each black pixel is worth 40, shared among the zones that it reaches into.
std::array<uint32_t, kZoneCount> csel_zone_features(const CSEL_GLYPH& glyph);
/// Scales the sums to a vector of fixed length.
std::array<uint8_t, kZoneCount> csel_norm_features(const std::array<uint32_t, kZoneCount>& sums);
uint8_t csel_aspect_value(int width, int height);
uint8_t csel_discriminant_class(const CSEL_FEATURES& features);
/// Fills in the codes that the zones allow.
void csel_candidates(CSEL_FEATURES& features, const CSEL_GLYPH& glyph);

/// '.', ',' or 0 when neither is clearly likelier.
uint16_t csel_dot_comma(const CSEL_GLYPH& glyph, const CSEL_FEATURES& features);

}  // namespace tevk
