#include "engine/csel/zone_features.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace tevk {
namespace {

/// Units of a pixel's width; a column of zones is as many units wide as the glyph has pixels.
constexpr int kPixelUnits = kZoneColumns;
constexpr int kWordUnits = 32 * kPixelUnits;

/// The ink of a pixel row in each column of zones, in units.
std::array<uint32_t, kZoneColumns> column_ink(const GlyphSample& glyph, int y) {
  std::array<uint32_t, kZoneColumns> ink;
  uint32_t left_of_word = 0;
  uint32_t left_of_column = 0;
  int column = 0;
  for (int i = 0; column < kZoneColumns; ++i) {
    const uint64_t word = glyph.word(y, i);
    for (; column < kZoneColumns; ++column) {
      const int border = (column + 1) * glyph.width - i * kWordUnits;
      if (border > kWordUnits) break;
      const int pixel = border / kPixelUnits;
      const uint32_t whole = kPixelUnits * std::popcount(word >> (32 - pixel));
      const uint32_t part = border % kPixelUnits * (word << 1 >> (32 - pixel) & 1);
      const uint32_t left = left_of_word + whole + part;
      ink[column] = left - left_of_column;
      left_of_column = left;
    }
    left_of_word += kPixelUnits * std::popcount(word);
  }
  return ink;
}

}  // namespace

ZoneSums csel_zone_features(const GlyphSample& glyph) {
  ZoneSums sums{};
  int row = 0;              // of zones
  int room = glyph.height;  // what is left of that row, in eighths of a pixel
  for (int y = 0; y < glyph.height; ++y) {
    const auto ink = column_ink(glyph, y);
    for (int rest = kZoneRows; rest > 0;) {
      const int share = std::min(rest, room);
      for (int column = 0; column < kZoneColumns; ++column) sums[kZoneColumns * row + column] += ink[column] * share;
      rest -= share;
      room -= share;
      if (room == 0) {
        ++row;
        room = glyph.height;
      }
    }
  }
  return sums;
}

void csel_median_blend(ZoneSums& sums) {
  std::array<uint32_t, kZoneCount> inked;
  const auto end = std::ranges::copy_if(sums, inked.begin(), [](uint32_t sum) { return sum != 0; }).out;
  const auto count = end - inked.begin();
  if (count == 0) return;
  std::sort(inked.begin(), end);
  const uint64_t median = (uint64_t{inked[(count - 1) / 2]} + inked[count / 2]) / 2;
  for (uint32_t& sum : sums)
    if (sum) sum = static_cast<uint32_t>((sum + median) / 2);
}

GlyphZones csel_norm_features(const ZoneSums& sums, const CSEL_NORM_TABLES& tables) {
  uint64_t squares = 0;
  for (const uint64_t sum : sums) squares += sum * sum;
  squares = std::max<uint64_t>(squares, 1);

  // The factor is 2^8 / sqrt(squares), by a table for the upper bits of the squares.
  const int half_bits = (std::bit_width(squares) + 1) / 2;
  const uint64_t mantissa = half_bits <= 16 ? squares << (32 - 2 * half_bits) : squares >> (2 * half_bits - 32);
  const auto upper = static_cast<uint32_t>(std::min<uint64_t>(mantissa + 0x8000, 0xFFFFFFFF) >> 16);
  const int i = std::min<int>((upper + 64) >> 7, 511) - 128;
  const int finer = upper & 0xFF;
  uint64_t factor = 256 + tables.roots[i];
  if (finer < tables.first_steps[i]) factor += 1 + (finer < tables.second_steps[i]);

  GlyphZones zones;
  std::ranges::transform(sums, zones.begin(), [&](uint32_t sum) {
    return static_cast<uint8_t>(std::min<uint64_t>(factor * sum >> half_bits, 127));
  });
  return zones;
}

uint8_t csel_aspect_value(int width, int height) {
  if (height == 0) return kMaxAspect;
  const int64_t ratio = int64_t{width} * 12288 / height;
  if (ratio >= 65536) return kMaxAspect;
  return static_cast<uint8_t>(std::min((static_cast<int>(std::sqrt(ratio)) + 1) / 2, kMaxAspect));
}

uint8_t csel_discriminant_class(const GlyphZones& f) {
  const int a = 2 * (f[35] - f[39] + f[4] - f[0] + 204) - f[38] - f[1] + f[36] + f[3];
  const int b = 2 * (f[25] - f[29] - f[10] + f[14]) - f[28] - f[11] + f[26] + f[13];
  const int c = 2 * (f[30] - f[34] - f[5] + f[9]) - f[33] - f[6] + f[31] + f[8];
  const int d = 2 * (f[20] - f[24] - f[15] + f[19]);
  const int sum = 7 * a + 3 * b + 5 * c + d - f[23] - f[16] + f[21] + f[18];
  return static_cast<uint8_t>(std::clamp(sum >> 9, 0, 15));
}

}  // namespace tevk
