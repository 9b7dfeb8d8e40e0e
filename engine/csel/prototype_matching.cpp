#include "engine/csel/prototype_matching.h"

#include <algorithm>
#include <bit>
#include <cstring>
#ifdef __x86_64__
#include <immintrin.h>
#endif

namespace tevk {
namespace {

constexpr int16_t kOutOfReach = -1;  // a threshold

using Numbers = PrototypeRun::Numbers;
constexpr std::size_t kGroupsAtOnce = 2;
constexpr std::size_t kPrototypesAtOnce = kGroupsAtOnce * PrototypeRun::kAtOnce;

/// How far a glyph is beyond the thresholds of prototypes; below 0 it is near them.
struct Distances {
  int16_t of[kPrototypesAtOnce];
};

bool is_any_negative(const Numbers& numbers) {
  uint64_t signs = 0;
  for (const uint64_t word : std::bit_cast<std::array<uint64_t, sizeof numbers / 8>>(numbers)) signs |= word;
  return (signs & 0x8000'8000'8000'8000) != 0;
}

// These measure up to two groups, and answer a bit for each prototype that the glyph is near. The sum of (a - b)^2 is
// that of a^2 and of b^2, which are known, less twice that of ab.

uint64_t measure_plainly(std::span<const PrototypeRun::Group> groups, const GlyphSteps& glyph, Distances& distances) {
  uint64_t near = 0;
  for (std::size_t k = groups.size(); k-- > 0;) {
    Numbers products{};
    for (std::size_t i = 0; i < glyph.zone_pairs.size(); ++i) {
      const Numbers& zones = groups[k].zone_pairs[i];
      products += (zones & 0xFF) * (glyph.zone_pairs[i] & 0xFF) + (zones >> 8) * (glyph.zone_pairs[i] >> 8);
    }
    const Numbers aspects = groups[k].aspects - glyph.aspect;
    const Numbers distance = (aspects * aspects >> 2) + glyph.squares - 2 * products - groups[k].reaches;
    std::memcpy(distances.of + PrototypeRun::kAtOnce * k, &distance, sizeof distance);
    near <<= PrototypeRun::kAtOnce;
    if (!is_any_negative(distance)) continue;
    for (int i = 0; i < PrototypeRun::kAtOnce; ++i) near |= static_cast<uint64_t>(distance[i] < 0) << i;
  }
  return near;
}

#ifdef __x86_64__
[[gnu::target("avx2")]] uint64_t measure_with_avx2(std::span<const PrototypeRun::Group> groups, const GlyphSteps& glyph,
                                                   Distances& distances) {
  constexpr int kHalves = sizeof(Numbers) / sizeof(__m256i);
  auto* distance = reinterpret_cast<__m256i*>(distances.of);
  uint64_t near = 0;
  int place = 0;
  for (const PrototypeRun::Group& group : groups) {
    const auto* pairs = reinterpret_cast<const __m256i*>(group.zone_pairs.data());
    __m256i products[kHalves] = {};
#pragma GCC unroll 20
    for (std::size_t i = 0; i < glyph.zone_pairs.size(); ++i) {
      const __m256i zones = _mm256_set1_epi16(glyph.zone_pairs[i]);
      for (__m256i& sum : products) sum = _mm256_add_epi16(sum, _mm256_maddubs_epi16(zones, *pairs++));
    }
    const auto* const all_aspects = reinterpret_cast<const __m256i*>(&group.aspects);
    const auto* const reaches = reinterpret_cast<const __m256i*>(&group.reaches);
    for (int half = 0; half < kHalves; ++half) {
      const __m256i aspects = _mm256_sub_epi16(all_aspects[half], _mm256_set1_epi16(glyph.aspect));
      const __m256i squares = _mm256_add_epi16(_mm256_srli_epi16(_mm256_mullo_epi16(aspects, aspects), 2),
                                               _mm256_set1_epi16(glyph.squares));
      const __m256i beyond =
          _mm256_sub_epi16(squares, _mm256_add_epi16(_mm256_add_epi16(products[half], products[half]), reaches[half]));
      _mm256_storeu_si256(distance++, beyond);
      const __m128i signs = _mm_packs_epi16(_mm256_castsi256_si128(beyond), _mm256_extracti128_si256(beyond, 1));
      near |= static_cast<uint64_t>(_mm_movemask_epi8(signs)) << place;
      place += 16;
    }
  }
  return near;
}

#endif

uint64_t measure(std::span<const PrototypeRun::Group> groups, const GlyphSteps& glyph, Distances& distances) {
#ifdef __x86_64__
  if (__builtin_cpu_supports("avx2")) return measure_with_avx2(groups, glyph, distances);
#endif
  return measure_plainly(groups, glyph, distances);
}

void put_prototype(PrototypeRun::Group& group, int lane, const CSEL_PROTOTYPE& prototype, int threshold) {
  int squares = 0;
  for (std::size_t k = 0; k < kZonePairs.size(); ++k) {
    const int low = prototype.zone_pairs[k] % 16, high = prototype.zone_pairs[k] / 16;
    group.zone_pairs[k][lane] = static_cast<int16_t>(high << 8 | low);
    squares += low * low + high * high;
  }
  group.aspects[lane] = prototype.aspect;
  group.reaches[lane] = static_cast<int16_t>(threshold - squares);
}

}  // namespace

GlyphSteps csel_proto_setup(const CSEL_FEATURES& features) {
  GlyphSteps glyph{.aspect = features.aspect};
  std::ranges::transform(kZonePairs, glyph.zone_pairs.begin(), [&](const ZonePair& pair) {
    const int low = csel_zone_step(features.zones[pair.low]), high = csel_zone_step(features.zones[pair.high]);
    glyph.squares = static_cast<int16_t>(glyph.squares + low * low + high * high);
    return static_cast<int16_t>(high << 8 | low);
  });
  return glyph;
}

PrototypeRun::PrototypeRun(std::span<const CSEL_PROTOTYPE> prototypes, std::span<const CSEL_LIMITS> limits)
    : groups((prototypes.size() + kAtOnce - 1) / kAtOnce), prototypes(prototypes), limits(limits) {
  for (Group& group : groups) group.reaches = Numbers{} + kOutOfReach;
  for (std::size_t i = 0; i < prototypes.size(); ++i) {
    put_prototype(groups[i / kAtOnce], i % kAtOnce, prototypes[i], -((limits[i].negated_threshold + 32) >> 6));
  }
}

PrototypeMatch csel_proto_best_match(const GlyphSteps& glyph, const PrototypeRun& run) {
  PrototypeMatch best;
  const std::span groups(run.groups);
  for (std::size_t first = 0; first < groups.size(); first += kGroupsAtOnce) {
    Distances distances;
    uint64_t near = measure(groups.subspan(first, std::min(groups.size() - first, kGroupsAtOnce)), glyph, distances);
    for (; near != 0; near &= near - 1) {
      const int place = std::countr_zero(near);
      const std::size_t i = PrototypeRun::kAtOnce * first + place;
      const auto [negated_threshold, adjustment, join_limit] = run.limits[i];
      const int distance = 64 * distances.of[place] + adjustment;
      if (distance < 0)
        return {PrototypeMatch::sure, distance, true, &run.prototypes[i], -(adjustment + negated_threshold)};
      best.kind = PrototypeMatch::near;
      best.distance = std::min(best.distance, distance);
      best.against_join |= distance < join_limit;
    }
  }
  return best;
}

}  // namespace tevk
