#include "engine/csel/tuple_candidates.h"

#include <bit>
#include <numeric>

#include "engine/csel/sublines.h"
#include "engine/model/groups/line_fit_tables.h"

namespace tevk {
namespace {

/// The row of a tuple's zone in each column.
using Tuple = std::array<uint8_t, kZoneColumns>;
constexpr std::array<Tuple, kTupleCount> kTuples{{
    {0, 0, 0, 0, 0}, {1, 1, 1, 1, 1}, {2, 2, 2, 2, 2}, {3, 3, 3, 3, 3}, {4, 4, 4, 4, 4}, {5, 5, 5, 5, 5},
    {6, 6, 6, 6, 6}, {7, 7, 7, 7, 7}, {0, 3, 6, 1, 4}, {5, 0, 3, 6, 1}, {2, 5, 0, 3, 6}, {7, 2, 5, 0, 3},
    {4, 7, 2, 5, 0}, {1, 4, 7, 2, 5}, {6, 1, 4, 7, 2}, {3, 6, 1, 4, 7}, {0, 1, 0, 1, 0}, {2, 3, 2, 3, 2},
    {4, 5, 4, 5, 4}, {6, 7, 6, 7, 6}, {1, 0, 1, 0, 1}, {3, 2, 3, 2, 3}, {5, 4, 5, 4, 5}, {7, 6, 7, 6, 7},
}};

constexpr std::size_t kMostCodes = 17;

struct AllowedCodes {
  std::array<uint16_t, kMostCodes> codes;
  std::size_t count = 0;
};

/// The codes that every tuple allows; none when there are too many.
AllowedCodes csel_tuple_candidates(const GlyphZones& zones, const CselCandidateTables& tables) {
  const auto values = csel_tuple_values(zones);
  AllowedCodes allowed;
  for (int word = 0; word < tables.mask_words; ++word) {
    uint32_t mask = ~0u;
    for (int i = 0; i < kTupleCount; ++i) mask &= tables.masks[i][values[i] * tables.mask_words + word];
    for (; mask; mask &= mask - 1) {
      const std::size_t at = 32 * word + std::countr_zero(mask);
      if (at >= tables.codes.size()) break;
      if (allowed.count == kMostCodes) return {};
      allowed.codes[allowed.count++] = tables.codes[at];
    }
  }
  return allowed;
}

}  // namespace

std::array<uint8_t, kTupleCount> csel_tuple_values(const GlyphZones& zones) {
  const int limit = std::accumulate(zones.begin(), zones.end(), 0) / 64;
  std::array<uint8_t, kZoneRows> dark{};  // a bit for each column
  for (int i = 0; i < kZoneCount; ++i) dark[i / kZoneColumns] |= (zones[i] > limit) << (i % kZoneColumns);
  std::array<uint8_t, kTupleCount> values{};
  for (int i = 0; i < kTupleCount; ++i)
    for (int column = 0; column < kZoneColumns; ++column) values[i] |= dark[kTuples[i][column]] & 1 << column;
  return values;
}

void csel_candidates(CSEL_FEATURES& features, const GlyphSample& glyph, const CselCandidateTables& tables) {
  const AllowedCodes allowed = csel_tuple_candidates(features.zones, tables);
  const GlyphLineFit place = csel_line_fit(glyph);
  int room = static_cast<int>(features.codes.size());
  features.code_count = 0;
  for (const bool fits : {true, false})
    for (std::size_t i = 0; i < allowed.count; ++i) {
      const uint16_t code = allowed.codes[i];
      const uint16_t lines = line_fit_of_code(code);
      if (((lines & place.top) && (lines & place.bottom)) != fits) continue;
      room -= code > 255 ? 2 : 1;
      if (room < 0) return;
      features.codes[features.code_count++] = code;
    }
}

}  // namespace tevk
