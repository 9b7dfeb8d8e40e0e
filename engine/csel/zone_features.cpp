#include "engine/csel/zone_features.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <span>
#include <utility>

namespace tevk {
namespace {

/// Units of a pixel's width; a column of zones is as many units wide as the glyph has pixels.
constexpr int kPixelUnits = kZoneColumns;

/// A number for each column of zones; the rest is spare.
using Columns = uint32_t __attribute__((vector_size(32)));

#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
void add_words(const GlyphSample& glyph, int i, ZoneSums& sums) {
  // The pixels of these words that lie left of the end of each column of zones, and the one that it ends in
  Columns whole{}, cut{}, units_of_cut{};
  for (int k = 0; k < kZoneColumns; ++k) {
    const int end = (k + 1) * glyph.width;
    const int pixels = end / kPixelUnits - 32 * i;
    whole[k] = pixels <= 0 ? 0 : ~0U << (32 - std::min(pixels, 32));
    cut[k] = pixels < 0 || pixels > 31 ? 0 : 1U << (31 - pixels);
    units_of_cut[k] = end % kPixelUnits;
  }
  Columns above{}, above_zones{};
  int row = 0;
  for (int y = 0; y < glyph.height; ++y) {
    const Columns word = Columns{} + glyph.word(y, i);
    // Counts bits: of two, of four, of eight, of all
    Columns bits = word & whole;
    bits -= bits >> 1 & 0x5555'5555;
    bits = (bits & 0x3333'3333) + (bits >> 2 & 0x3333'3333);
    bits = (bits + (bits >> 4)) & 0x0F0F'0F0F;
    bits = bits * 0x0101'0101 >> 24;
    // From the left end to that of each column of zones
    const Columns ink = kPixelUnits * bits + (((word & cut) != 0) & units_of_cut);
    // Zones end in eighths of a row.
    for (int end = (row + 1) * glyph.height; end <= kZoneRows * (y + 1); end += glyph.height, ++row) {
      const Columns above_end = kZoneRows * above + (end - kZoneRows * y) * ink;
      const Columns of_row = above_end - above_zones;
      above_zones = above_end;
      for (int k = 0; k < kZoneColumns; ++k) sums[kZoneColumns * row + k] += of_row[k] - (k > 0 ? of_row[k - 1] : 0);
    }
    above += ink;
  }
}

}  // namespace

ZoneSums csel_zone_features(const GlyphSample& glyph) {
  ZoneSums sums{};
  if (glyph.height == 0) return sums;
  for (int i = 0; i < glyph.words_per_row; ++i) add_words(glyph, i, sums);
  return sums;
}

void csel_median_blend(ZoneSums& sums) {
  ZoneSums sorted = sums;
  std::ranges::sort(sorted);
  const std::span inked(std::ranges::upper_bound(sorted, 0U), sorted.end());
  if (inked.empty()) return;
  const uint32_t median = (inked[(inked.size() - 1) / 2] + inked[inked.size() / 2]) / 2;
  for (uint32_t& sum : sums)
    if (sum != 0) sum = (sum + median) / 2;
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
