#pragma once
// Which characters the zones of a glyph allow, by 24 tuples of five zones.
#include <span>

#include "engine/csel/csel_records.h"

namespace tevk {

/// The value of each tuple, 0..31: a bit for each of its zones that holds more ink than most.
std::array<uint8_t, kTupleCount> csel_tuple_values(const GlyphZones& zones);

/// A language's candidate file.
struct CselCandidateTables {
  std::span<const uint16_t> codes;
  int mask_words = 0;
  std::array<std::span<const uint32_t>, kTupleCount> masks;  // those for value 0, value 1, ...
};
struct CselAllowedCodes {
  std::array<uint16_t, 17> codes;
  std::size_t count = 0;
};
/// The codes that every tuple allows; none when they are 18 or more.
CselAllowedCodes csel_tuple_candidates(const GlyphZones& zones, const CselCandidateTables& tables);
/// Fills them in, by how they fit the glyph's line.
void csel_candidates(CSEL_FEATURES& features, const GlyphSample& glyph, const CselAllowedCodes& allowed);

}  // namespace tevk
