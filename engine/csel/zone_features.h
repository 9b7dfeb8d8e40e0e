#pragma once
// Measures a glyph by the ink in 8 rows and 5 columns.
#include "engine/csel/csel_records.h"
#include "engine/csel/csel_types.h"

namespace tevk {

using ZoneSums = std::array<uint32_t, kZoneCount>;

/// Each black pixel is worth 40, shared among the zones that it reaches into.
ZoneSums csel_zone_features(const GlyphSample& glyph);
/// Brings each zone with ink halfway to the median of them.
void csel_median_blend(ZoneSums& sums);
/// Scales the sums to a vector of fixed length.
GlyphZones csel_norm_features(const ZoneSums& sums, const CSEL_NORM_TABLES& tables);

/// Grows with the root of width for height.
uint8_t csel_aspect_value(int width, int height);
/// How far the glyph leans to the right, 0..15.
uint8_t csel_discriminant_class(const GlyphZones& zones);

}  // namespace tevk
