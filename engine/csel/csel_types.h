#pragma once
// A glyph as the table classifier describes it, and what it answers.
#include <array>
#include <cstdint>

#include "engine/model/groups/glyph_sample.h"

namespace tevk {

struct CSEL_NOTES;

/// What a text is made of, signs apart.
enum class CselContent : uint8_t { general, numeric, alphabetic };

struct CSEL_GLYPH : GlyphSample {
  uint8_t discriminant_class = 0;  // 0..15, also the density class
  bool strict = false;             // a whole character that fits its line
  bool smooth = false;             // its ink is spread more evenly

  CSEL_NOTES* notes = nullptr;  // from earlier questions about the same pixels, where these are kept
};

constexpr int kZoneRows = 8;
constexpr int kZoneColumns = 5;
constexpr int kZoneCount = kZoneRows * kZoneColumns;
constexpr int kMaxAspect = 127;

/// The ink in each zone of a glyph, 0..127; row by row.
using GlyphZones = std::array<uint8_t, kZoneCount>;

struct CSEL_FEATURES {
  GlyphZones zones{};
  uint8_t aspect = 0;  // width for height, 0..127
  // Engine codes that the zones allow, those that fit the line first. A code above 255 takes two of 19 places.
  std::array<uint16_t, 19> codes{};
  int code_count = 0;
};

/// Bands of distances, see `csel_band`, on a scale of 0 to 7.
constexpr int csel_rank_level(int band) { return band > 16 ? 7 : band > 4 ? (band + 4) / 3 : (band + 1) / 2; }

/// Distances: lower is better.
struct CSEL_ENTRY {
  int level() const { return csel_rank_level(distance); }

  uint16_t code = 0;
  uint8_t distance = 0;
};

/// What the classifier answers for a glyph; a reject when it found nothing.
struct CSEL_LIST {
  std::array<CSEL_ENTRY, 10> entries{};
  int count = 0;
};

}  // namespace tevk
