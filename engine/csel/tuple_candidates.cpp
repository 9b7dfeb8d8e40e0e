#include "engine/csel/tuple_candidates.h"

#include <bit>
#include <cstring>
#include <numeric>

#include "engine/csel/sublines.h"

namespace tevk {
namespace {

/// The zones that hold more ink than most: a byte for each row, in it a bit for each column.
uint64_t dark_zones(const GlyphZones& zones) {
  constexpr uint64_t kEachByte = 0x0101'0101'0101'0101;
  const int limit = std::accumulate(zones.begin(), zones.end(), 0) / 64;
  uint64_t dark = 0;  // zone by zone
  for (int i = 0; i < kZoneCount; i += 8) {
    uint64_t eight;
    std::memcpy(&eight, &zones[i], sizeof eight);
    // Beyond the limit the highest bit of a byte gets set. The product brings these together.
    const uint64_t beyond = (eight + (127 - limit) * kEachByte) >> 7 & kEachByte;
    dark |= beyond * 0x0102'0408'1020'4080 >> 56 << i;
  }
  dark = (dark & 0xF'FFFF) | dark >> 20 << 32;
  dark = (dark & 0x0000'03FF'0000'03FF) | (dark & 0x000F'FC00'000F'FC00) << 6;
  return (dark & 0x001F'001F'001F'001F) | (dark & 0x03E0'03E0'03E0'03E0) << 3;
}

}  // namespace

std::array<uint8_t, kTupleCount> csel_tuple_values(const GlyphZones& zones) {
  const uint64_t dark = dark_zones(zones);
  const auto column = [](int i) { return uint64_t{0x0101'0101'0101'0101} << i; };
  uint64_t slanting = 0;  // three rows down from one column to the next
  for (int i = 0; i < kZoneColumns; ++i) slanting |= std::rotr(dark & column(i), 8 * 3 * i);
  const uint64_t odd_columns = column(1) | column(3);
  const uint64_t other_rows = (dark & 0x00FF'00FF'00FF'00FF) << 8 | (dark >> 8 & 0x00FF'00FF'00FF'00FF);
  const uint64_t zigzag = (dark & ~odd_columns) | (other_rows & odd_columns);  // two rows in turn

  std::array<uint8_t, kTupleCount> values;
  for (int i = 0; i < kZoneRows; ++i) {
    values[i] = static_cast<uint8_t>(dark >> 8 * i);
    values[kZoneRows + i] = static_cast<uint8_t>(slanting >> 8 * (5 * i % kZoneRows));
    // Those that begin in the upper row come first.
    values[2 * kZoneRows + i / 2 + i % 2 * 4] = static_cast<uint8_t>(zigzag >> 8 * i);
  }
  return values;
}

CselAllowedCodes csel_tuple_candidates(const GlyphZones& zones, const CselCandidateTables& tables) {
  const auto values = csel_tuple_values(zones);
  std::array<const uint32_t*, kTupleCount> masks;
  for (int i = 0; i < kTupleCount; ++i) masks[i] = tables.masks[i].data() + values[i] * tables.mask_words;
  CselAllowedCodes allowed;
  for (int word = 0; word < tables.mask_words; ++word) {
    uint32_t mask = ~0u;
    for (const uint32_t* of_tuple : masks) mask &= of_tuple[word];
    for (; mask; mask &= mask - 1) {
      const std::size_t at = 32 * word + std::countr_zero(mask);
      if (at >= tables.codes.size()) break;
      if (allowed.count == allowed.codes.size()) return {};
      allowed.codes[allowed.count++] = tables.codes[at];
    }
  }
  return allowed;
}

void csel_candidates(CSEL_FEATURES& features, const GlyphSample& glyph, const CselAllowedCodes& allowed) {
  const GlyphLineFit place = csel_line_fit(glyph);
  std::array<bool, std::tuple_size_v<decltype(allowed.codes)>> fitting;
  for (std::size_t i = 0; i < allowed.count; ++i) fitting[i] = code_fits_lines(allowed.codes[i], place);
  int room = static_cast<int>(features.codes.size());
  features.code_count = 0;
  for (const bool fits : {true, false})
    for (std::size_t i = 0; i < allowed.count; ++i) {
      if (fitting[i] != fits) continue;
      const uint16_t code = allowed.codes[i];
      room -= code > 255 ? 2 : 1;
      if (room < 0) return;
      features.codes[features.code_count++] = code;
    }
}

}  // namespace tevk
