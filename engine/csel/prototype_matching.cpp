#include "engine/csel/prototype_matching.h"

#include <algorithm>
#include <bit>
#ifdef __x86_64__
#include <immintrin.h>
#endif

namespace tevk {
namespace {

constexpr int16_t kOutOfReach = -1;  // a threshold

using Numbers = PrototypeRun::Numbers;

// The sum of (a - b)^2 is that of a^2 and of b^2, which are known, less twice that of ab.

#ifdef __x86_64__
// Products are to be added up one after the other, as it is written: with several sums at a time the glyph doesn't fit
// into the registers.

[[gnu::target("avx2")]] inline const __m256i& all_of(const Numbers& numbers) {
  static_assert(sizeof(Numbers) == sizeof(__m256i));
  return reinterpret_cast<const __m256i&>(numbers);
}

[[gnu::target("avx2"), gnu::optimize("no-tree-reassoc", "no-tree-ter")]] std::size_t find_sketch_with_avx2(
    std::span<const PrototypeRun::Sketch> sketches, const GlyphSteps& glyph, std::size_t from) {
  __m256i sum_pairs[kZoneSumPairs];
  for (int i = 0; i < kZoneSumPairs; ++i) sum_pairs[i] = _mm256_set1_epi16(glyph.sum_pairs[i]);
  const __m256i least = _mm256_set1_epi16(glyph.half_sum_squares);
  for (; from < sketches.size(); ++from) {
    __m256i products = all_of(sketches[from].reaches);
#pragma GCC unroll 10
    for (int i = 0; i < kZoneSumPairs; ++i)
      products = _mm256_add_epi16(products, _mm256_maddubs_epi16(sum_pairs[i], all_of(sketches[from].sum_pairs[i])));
    const __m256i near = _mm256_cmpgt_epi16(products, least);
    if (!_mm256_testz_si256(near, near)) break;
  }
  return from;
}

[[gnu::target("avx2"), gnu::optimize("no-tree-reassoc", "no-tree-ter")]] uint32_t measure_with_avx2(
    const PrototypeRun::Group& group, const GlyphSteps& glyph, Numbers& distances) {
  __m256i products{};
#pragma GCC unroll 20
  for (std::size_t i = 0; i < glyph.zone_pairs.size(); ++i) {
    const __m256i zones = _mm256_set1_epi16(glyph.zone_pairs[i]);
    products = _mm256_add_epi16(products, _mm256_maddubs_epi16(zones, all_of(group.zone_pairs[i])));
  }
  const __m256i aspects = _mm256_sub_epi16(all_of(group.aspects), _mm256_set1_epi16(glyph.aspect));
  const __m256i squares =
      _mm256_add_epi16(_mm256_srli_epi16(_mm256_mullo_epi16(aspects, aspects), 2), _mm256_set1_epi16(glyph.squares));
  const __m256i beyond =
      _mm256_sub_epi16(squares, _mm256_add_epi16(_mm256_add_epi16(products, products), all_of(group.reaches)));
  _mm256_storeu_si256(reinterpret_cast<__m256i*>(distances.data()), beyond);
  return _mm_movemask_epi8(_mm_packs_epi16(_mm256_castsi256_si128(beyond), _mm256_extracti128_si256(beyond, 1)));
}
#endif

/// Adds up the products of the two bytes of each number.
template <std::size_t N>
void add_products(const std::array<Numbers, N>& pairs, const std::array<int16_t, N>& of_glyph, Numbers& sums) {
  for (std::size_t i = 0; i < N; ++i) {
    const int low = of_glyph[i] & 0xFF, high = of_glyph[i] >> 8;
    for (int k = 0; k < PrototypeRun::kAtOnce; ++k)
      sums[k] = static_cast<int16_t>(sums[k] + (pairs[i][k] & 0xFF) * low + (pairs[i][k] >> 8) * high);
  }
}

[[gnu::noinline]] std::size_t find_sketch_plainly(std::span<const PrototypeRun::Sketch> sketches,
                                                  const GlyphSteps& glyph, std::size_t from) {
  for (; from < sketches.size(); ++from) {
    Numbers products = sketches[from].reaches;
    add_products(sketches[from].sum_pairs, glyph.sum_pairs, products);
    if (std::ranges::max(products) > glyph.half_sum_squares) break;
  }
  return from;
}

[[gnu::noinline]] uint32_t measure_plainly(const PrototypeRun::Group& group, const GlyphSteps& glyph,
                                           Numbers& distances) {
  Numbers products{};
  add_products(group.zone_pairs, glyph.zone_pairs, products);
  uint32_t near = 0;
  for (int i = 0; i < PrototypeRun::kAtOnce; ++i) {
    const int aspects = group.aspects[i] - glyph.aspect;
    distances[i] = static_cast<int16_t>(aspects * aspects / 4 + glyph.squares - 2 * products[i] - group.reaches[i]);
    near |= static_cast<uint32_t>(distances[i] < 0) << i;
  }
  return near;
}

/// The first group from there on that has a prototype which the glyph may be near.
std::size_t find_sketch(std::span<const PrototypeRun::Sketch> sketches, const GlyphSteps& glyph, std::size_t from) {
#ifdef __x86_64__
  if (__builtin_cpu_supports("avx2")) return find_sketch_with_avx2(sketches, glyph, from);
#endif
  return find_sketch_plainly(sketches, glyph, from);
}

/// How far the glyph is beyond the thresholds of a group's prototypes; below 0 it is near them. Answers a bit for each
/// near one.
uint32_t measure(const PrototypeRun::Group& group, const GlyphSteps& glyph, Numbers& distances) {
#ifdef __x86_64__
  if (__builtin_cpu_supports("avx2")) return measure_with_avx2(group, glyph, distances);
#endif
  return measure_plainly(group, glyph, distances);
}

[[gnu::noinline]] PrototypeMatch best_match_from(std::size_t group, const GlyphSteps& glyph, const PrototypeRun& run) {
  PrototypeMatch best;
  for (; group < run.groups.size(); group = find_sketch(run.sketches, glyph, group + 1)) {
    Numbers distances;
    for (uint32_t near = measure(run.groups[group], glyph, distances); near != 0; near &= near - 1) {
      const int lane = std::countr_zero(near);
      const CSEL_LIMITS& limits = run.limits[PrototypeRun::kAtOnce * group + lane];
      const int distance = 64 * distances[lane] + limits.adjustment;
      if (distance < 0) return {PrototypeMatch::sure, true, distance};
      best.kind = PrototypeMatch::near;
      best.distance = std::min(best.distance, distance);
      best.against_join |= distance < limits.join_limit;
    }
  }
  return best;
}

using ZoneSteps = std::array<uint8_t, kZoneCount>;

int sum_of_squares(std::span<const uint8_t> numbers) {
  int sum = 0;
  for (const int number : numbers) sum += number * number;
  return sum;
}

/// Of two zones, one below the other, that are taken together.
constexpr int upper_zone(int sum) { return sum + sum / kZoneColumns * kZoneColumns; }

std::array<uint8_t, kZoneCount / 2> sums_of_rows(const ZoneSteps& steps) {
  std::array<uint8_t, kZoneCount / 2> sums;
  for (int i = 0; i < kZoneCount / 2; ++i) sums[i] = steps[upper_zone(i)] + steps[upper_zone(i) + kZoneColumns];
  return sums;
}

int16_t pair_of(uint8_t low, uint8_t high) { return static_cast<int16_t>(high << 8 | low); }

/// Fills a group with up to 16 prototypes. All steps but the first take a number of each at once.
void put_prototypes(std::span<const CSEL_PROTOTYPE> prototypes, std::span<const CSEL_LIMITS> limits,
                    PrototypeRun::Sketch& sketch, PrototypeRun::Group& group) {
  constexpr int kLanes = PrototypeRun::kAtOnce;
  std::array<Numbers, kZonePairs.size()> zone_pairs{};
  Numbers thresholds;
  thresholds.fill(kOutOfReach);
  for (std::size_t lane = 0; lane < prototypes.size(); ++lane) {
    const CSEL_PROTOTYPE& prototype = prototypes[lane];
    for (std::size_t i = 0; i < kZonePairs.size(); ++i) zone_pairs[i][lane] = prototype.zone_pairs[i];
    group.aspects[lane] = prototype.aspect;
    thresholds[lane] = static_cast<int16_t>(-((limits[lane].negated_threshold + 32) >> 6));
  }

  std::array<Numbers, kZoneCount> steps;
  Numbers squares{};
  for (std::size_t i = 0; i < kZonePairs.size(); ++i) {
    for (int lane = 0; lane < kLanes; ++lane) {
      const int16_t low = zone_pairs[i][lane] & 15, high = zone_pairs[i][lane] >> 4;
      steps[kZonePairs[i].low][lane] = low;
      steps[kZonePairs[i].high][lane] = high;
      squares[lane] += low * low + high * high;
      group.zone_pairs[i][lane] = high << 8 | low;
    }
  }
  // Of two zones' differences the squares are at least half the square of the sum.
  Numbers squares_of_sums{};
  for (int i = 0; i < kZoneSumPairs; ++i) {
    const int a = upper_zone(2 * i), b = upper_zone(2 * i + 1);
    for (int lane = 0; lane < kLanes; ++lane) {
      const int16_t low = steps[a][lane] + steps[a + kZoneColumns][lane];
      const int16_t high = steps[b][lane] + steps[b + kZoneColumns][lane];
      squares_of_sums[lane] += low * low + high * high;
      sketch.sum_pairs[i][lane] = high << 8 | low;
    }
  }
  for (int lane = 0; lane < kLanes; ++lane) {
    group.reaches[lane] = thresholds[lane] - squares[lane];
    sketch.reaches[lane] = thresholds[lane] - squares_of_sums[lane] / 2;
  }
}

}  // namespace

GlyphSteps csel_proto_setup(const CSEL_FEATURES& features) {
  ZoneSteps steps;
  std::ranges::transform(features.zones, steps.begin(), csel_zone_step);
  GlyphSteps glyph{.aspect = features.aspect, .squares = static_cast<int16_t>(sum_of_squares(steps))};
  std::ranges::transform(kZonePairs, glyph.zone_pairs.begin(),
                         [&](const ZonePair& pair) { return pair_of(steps[pair.low], steps[pair.high]); });
  const auto sums = sums_of_rows(steps);
  for (int i = 0; i < kZoneSumPairs; ++i) glyph.sum_pairs[i] = pair_of(sums[2 * i], sums[2 * i + 1]);
  glyph.half_sum_squares = static_cast<int16_t>(sum_of_squares(sums) / 2);
  return glyph;
}

PrototypeRun::PrototypeRun(std::span<const CSEL_PROTOTYPE> prototypes, std::span<const CSEL_LIMITS> limits)
    : sketches((prototypes.size() + kAtOnce - 1) / kAtOnce),
      groups(sketches.size()),
      prototypes(prototypes),
      limits(limits) {
  for (std::size_t i = 0; i < groups.size(); ++i) {
    const std::size_t first = i * kAtOnce, count = std::min<std::size_t>(kAtOnce, prototypes.size() - first);
    put_prototypes(prototypes.subspan(first, count), limits.subspan(first, count), sketches[i], groups[i]);
  }
}

PrototypeMatch csel_proto_best_match(const GlyphSteps& glyph, const PrototypeRun& run) {
  const std::size_t group = find_sketch(run.sketches, glyph, 0);
  return group < run.sketches.size() ? best_match_from(group, glyph, run) : PrototypeMatch();
}

int csel_proto_margin(const GlyphSteps& glyph, const CSEL_PROTOTYPE& prototype, int threshold) {
  constexpr int kAtOnce = 4;
  const int aspects = prototype.aspect - glyph.aspect;
  int beyond = aspects * aspects / 4 - (threshold + 31) / 64;
  for (std::size_t i = 0; i < glyph.zone_pairs.size() && (i % kAtOnce != 0 || beyond <= 0); ++i) {
    const int low = (glyph.zone_pairs[i] & 0xFF) - (prototype.zone_pairs[i] & 15);
    const int high = (glyph.zone_pairs[i] >> 8) - (prototype.zone_pairs[i] >> 4);
    beyond += low * low + high * high;
  }
  return 64 * beyond;
}

const CSEL_PROTOTYPE* csel_proto_first_match(const GlyphSteps& glyph, std::span<const CSEL_PROTOTYPE> prototypes,
                                             std::span<const int16_t> thresholds) {
  for (std::size_t i = 0; i < prototypes.size(); ++i)
    if (csel_proto_margin(glyph, prototypes[i], thresholds[i]) < 0) return &prototypes[i];
  return nullptr;
}

}  // namespace tevk
