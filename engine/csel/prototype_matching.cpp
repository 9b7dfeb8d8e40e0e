/*
 * Finds the prototypes that a glyph is near to, 16 at a time. `csel_proto_setup` puts a glyph into
 * steps and `add_class` lays prototypes out in lanes; both must order zones and bytes alike, as
 * the products rely on it. A search first runs over the sketches, which rule out whole groups by a
 * lower bound, then measures the groups that are left, and `add_to_match` turns near lanes into a
 * match. The inner loops exist for AVX2 and in plain C++, and the two must agree bit for bit.
 * `csel_proto_margin` measures a single prototype without the table.
 */
#include "engine/csel/prototype_matching.h"

#include <algorithm>
#include <bit>
#ifdef __x86_64__
#include <immintrin.h>
#endif

namespace tevk {
namespace {

// Unused lanes have zero zones and aspect, so their distance is a sum of squares less this -1: at
// least 1, and never near.
constexpr int16_t kOutOfReach = -1;  // a threshold

using Numbers = PrototypeTable::Numbers;

// The sum of (a - b)^2 is that of a^2 and of b^2, which are known, less twice that of ab.

#ifdef __x86_64__
// Products are to be added up one after the other, as it is written: with several sums at a time the glyph doesn't fit
// into the registers.

[[gnu::target("avx2")]] inline const __m256i& all_of(const Numbers& numbers) {
  static_assert(sizeof(Numbers) == sizeof(__m256i));
  return reinterpret_cast<const __m256i&>(numbers);
}

[[gnu::target("avx2"), gnu::optimize("no-tree-reassoc", "no-tree-ter")]] uint64_t near_sketches_with_avx2(
    std::span<const PrototypeTable::Sketch> sketches, const GlyphSteps& glyph) {
  __m256i sum_pairs[kZoneSumPairs];
  for (int i = 0; i < kZoneSumPairs; ++i) sum_pairs[i] = _mm256_set1_epi16(glyph.sum_pairs[i]);
  const __m256i least = _mm256_set1_epi16(glyph.half_sum_squares);
  const __m256i aspect = _mm256_set1_epi16(glyph.aspect);
  uint64_t near = 0;
  for (std::size_t k = 0; k < sketches.size(); ++k) {
    __m256i products = all_of(sketches[k].reaches);
#pragma GCC unroll 10
    for (int i = 0; i < kZoneSumPairs; ++i)
      products = _mm256_add_epi16(products, _mm256_maddubs_epi16(sum_pairs[i], all_of(sketches[k].sum_pairs[i])));
    const __m256i aspects = _mm256_sub_epi16(all_of(sketches[k].aspects), aspect);
    // The shift must be a logical one: a difference of 200 squares to 40000, which is negative as
    // a signed 16-bit number but still gives 10000 here.
    const __m256i beyond = _mm256_add_epi16(least, _mm256_srli_epi16(_mm256_mullo_epi16(aspects, aspects), 2));
    const __m256i is_near = _mm256_cmpgt_epi16(products, beyond);
    // testz answers 0 as soon as one lane is near, which sets bit k. More than 64 sketches would
    // not fit into the word.
    near |= uint64_t{!_mm256_testz_si256(is_near, is_near)} << k;
  }
  return near;
}

[[gnu::target("avx2"), gnu::optimize("no-tree-reassoc", "no-tree-ter")]] uint32_t measure_with_avx2(
    const PrototypeTable::Group& group, const GlyphSteps& glyph, Numbers& distances) {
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
  // The caller's array is aligned only for 16-bit numbers, unlike the tables with their 32 bytes,
  // hence the unaligned store.
  _mm256_storeu_si256(reinterpret_cast<__m256i*>(distances.data()), beyond);
  // Packing saturates, which keeps the signs, and the halves are packed in order, so bit i belongs
  // to lane i as in the plain version.
  return _mm_movemask_epi8(_mm_packs_epi16(_mm256_castsi256_si128(beyond), _mm256_extracti128_si256(beyond, 1)));
}
#endif

/// Adds up the products of the two bytes of each number.
template <std::size_t N>
void add_products(const std::array<Numbers, N>& pairs, const std::array<int16_t, N>& of_glyph, Numbers& sums) {
  for (std::size_t i = 0; i < N; ++i) {
    const int low = of_glyph[i] & 0xFF, high = of_glyph[i] >> 8;
    for (int k = 0; k < PrototypeTable::kAtOnce; ++k)
      sums[k] = static_cast<int16_t>(sums[k] + (pairs[i][k] & 0xFF) * low + (pairs[i][k] >> 8) * high);
  }
}

[[gnu::noinline]] uint64_t near_sketches_plainly(std::span<const PrototypeTable::Sketch> sketches,
                                                 const GlyphSteps& glyph) {
  uint64_t near = 0;
  for (std::size_t k = 0; k < sketches.size(); ++k) {
    Numbers products = sketches[k].reaches;
    add_products(sketches[k].sum_pairs, glyph.sum_pairs, products);
    bool is_near = false;
    for (int i = 0; i < PrototypeTable::kAtOnce; ++i) {
      const int aspects = sketches[k].aspects[i] - glyph.aspect;
      is_near |= products[i] > glyph.half_sum_squares + aspects * aspects / 4;
    }
    near |= uint64_t{is_near} << k;
  }
  return near;
}

[[gnu::noinline]] uint32_t measure_plainly(const PrototypeTable::Group& group, const GlyphSteps& glyph,
                                           Numbers& distances) {
  Numbers products{};
  add_products(group.zone_pairs, glyph.zone_pairs, products);
  uint32_t near = 0;
  for (int i = 0; i < PrototypeTable::kAtOnce; ++i) {
    const int aspects = group.aspects[i] - glyph.aspect;
    // With a threshold of 10 and prototype squares of 100 the reach is -90. A glyph with squares
    // of 98, products of 95 and the same aspect gives 98 - 190 + 90 = -2: its distance of 8 is 2
    // within the threshold.
    distances[i] = static_cast<int16_t>(aspects * aspects / 4 + glyph.squares - 2 * products[i] - group.reaches[i]);
    near |= static_cast<uint32_t>(distances[i] < 0) << i;
  }
  return near;
}

/// A bit for each of at most 64 groups with a prototype that the glyph may be near.
uint64_t near_sketches(std::span<const PrototypeTable::Sketch> sketches, const GlyphSteps& glyph) {
#ifdef __x86_64__
  if (__builtin_cpu_supports("avx2")) return near_sketches_with_avx2(sketches, glyph);
#endif
  return near_sketches_plainly(sketches, glyph);
}

/// How far the glyph is beyond the thresholds of a group's prototypes; below 0 it is near them. Answers a bit for each
/// near one.
uint32_t measure(const PrototypeTable::Group& group, const GlyphSteps& glyph, Numbers& distances) {
#ifdef __x86_64__
  if (__builtin_cpu_supports("avx2")) return measure_with_avx2(group, glyph, distances);
#endif
  return measure_plainly(group, glyph, distances);
}

/// Adds what the near prototypes of a group tell to the match with their class.
void add_to_match(const PrototypeTable::Group& group, uint32_t near, const Numbers& distances, PrototypeMatch& match) {
  // Lanes are taken from the lowest bit up, so the first sure prototype wins. Once the match is
  // sure, later groups leave it as it is.
  for (; near != 0 && match.kind != PrototypeMatch::sure; near &= near - 1) {
    const int lane = std::countr_zero(near);
    const CSEL_LIMITS& limits = group.limits[lane];
    // Being 3 squares within the threshold with an adjustment of 100 gives -192 + 100 = -92, a
    // sure match. An adjustment of 250 gives 58, which is only near, in band 1 of `csel_band`.
    const int distance = 64 * distances[lane] + limits.adjustment;
    if (distance < 0) {
      match = {PrototypeMatch::sure, true, distance};
    } else {
      match.kind = PrototypeMatch::near;
      match.distance = std::min(match.distance, distance);
      match.against_join |= distance < limits.join_limit;
    }
  }
}

/// Calls `visit` for each group that has near prototypes: with a bit for each of these, and all distances.
template <class Visit>
void for_near_groups(std::span<const PrototypeTable::Sketch> sketches, const PrototypeTable::Group* groups,
                     const GlyphSteps& glyph, Visit visit) {
  // `near_sketches` answers with one bit to a group, so a call can't cover more than 64.
  constexpr std::size_t kAtOnce = 64;
  for (std::size_t first = 0; first < sketches.size(); first += kAtOnce) {
    const auto some = sketches.subspan(first, std::min(kAtOnce, sketches.size() - first));
    for (uint64_t left = near_sketches(some, glyph); left != 0; left &= left - 1) {
      const PrototypeTable::Group& group = groups[first + std::countr_zero(left)];
      Numbers distances;
      // The sketch's bound is a loose one: a group may pass it and still have no near lane, and
      // then isn't visited.
      if (const uint32_t near = measure(group, glyph, distances)) visit(group, near, distances);
    }
  }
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
                    PrototypeTable::Sketch& sketch, PrototypeTable::Group& group) {
  constexpr int kLanes = PrototypeTable::kAtOnce;
  std::array<Numbers, kZonePairs.size()> zone_pairs{};
  Numbers thresholds;
  thresholds.fill(kOutOfReach);
  for (std::size_t lane = 0; lane < prototypes.size(); ++lane) {
    const CSEL_PROTOTYPE& prototype = prototypes[lane];
    for (std::size_t i = 0; i < kZonePairs.size(); ++i) zone_pairs[i][lane] = prototype.zone_pairs[i];
    sketch.aspects[lane] = group.aspects[lane] = prototype.aspect;
    // Turns 64ths into whole squares, rounded to the nearest with halves down: a threshold of 608
    // becomes 9 and 609 becomes 10, as in `csel_proto_margin`.
    thresholds[lane] = static_cast<int16_t>(-((limits[lane].negated_threshold + 32) >> 6));
  }

  std::array<Numbers, kZoneCount> steps;
  Numbers squares{};
  for (std::size_t i = 0; i < kZonePairs.size(); ++i) {
    for (int lane = 0; lane < kLanes; ++lane) {
      // Prototypes hold two zones in a byte, four bits each. They are spread to a byte each
      // because the vector products work on bytes.
      const int16_t low = zone_pairs[i][lane] & 15, high = zone_pairs[i][lane] >> 4;
      steps[kZonePairs[i].low][lane] = low;
      steps[kZonePairs[i].high][lane] = high;
      squares[lane] += low * low + high * high;
      group.zone_pairs[i][lane] = high << 8 | low;
    }
  }
  // Of two zones' differences the squares are at least half the square of the sum.
  Numbers squares_of_sums{};
  // Differences of 3 and 1 have squares of 10 together, and half the square of their sum is 8. So
  // the sketch may let a group through needlessly but doesn't lose a near one.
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
    // Aspects aside, distance less threshold is the glyph's squares less twice the products less
    // this number, so the prototype's part is computed just once.
    group.reaches[lane] = thresholds[lane] - squares[lane];
    // Halving rounds down here and for the glyph, which makes the sketch's test more lenient,
    // never stricter.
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

void PrototypeTable::add_class(std::span<const CSEL_PROTOTYPE> prototypes, std::span<const CSEL_LIMITS> limits) {
  // Must come before the groups are added, as the number of groups so far is where this class
  // begins.
  classes_.push_back({prototypes, limits, groups_.size()});
  // A group never mixes classes: 20 prototypes take two groups, of 16 and 4, with 12 lanes unused.
  // Sketches and groups are added in pairs, so that one index serves both.
  for (std::size_t i = 0; i < prototypes.size(); i += kAtOnce) {
    const std::size_t count = std::min<std::size_t>(kAtOnce, prototypes.size() - i);
    Group& group = groups_.emplace_back();
    put_prototypes(prototypes.subspan(i, count), limits.subspan(i, count), sketches_.emplace_back(), group);
    group.limits = &limits[i];
    group.code_class = static_cast<uint8_t>(classes_.size() - 1);
  }
}

PrototypeMatch PrototypeTable::best_match(const GlyphSteps& glyph, std::size_t code_class) const {
  const std::size_t first = classes_[code_class].first_group;
  // The last class has no successor to mark its end. A class without prototypes gets an empty
  // range and the answer `none`.
  const std::size_t end = code_class + 1 < classes_.size() ? classes_[code_class + 1].first_group : groups_.size();
  PrototypeMatch match;
  for_near_groups(std::span(sketches_).subspan(first, end - first), groups_.data() + first, glyph,
                  [&](const Group& group, uint32_t near, const Numbers& distances) {
                    add_to_match(group, near, distances, match);
                  });
  return match;
}

std::vector<PrototypeTable::ClassMatch> PrototypeTable::near_classes(const GlyphSteps& glyph) const {
  std::vector<ClassMatch> matches;
  for_near_groups(sketches_, groups_.data(), glyph, [&](const Group& group, uint32_t near, const Numbers& distances) {
    // Groups of a class lie next to one another, so comparing with the latest match is enough to
    // get one entry per class, in class order.
    if (matches.empty() || matches.back().code_class != group.code_class) matches.push_back({group.code_class, {}});
    add_to_match(group, near, distances, matches.back().match);
  });
  return matches;
}

int csel_proto_margin(const GlyphSteps& glyph, const CSEL_PROTOTYPE& prototype, int threshold) {
  constexpr int kAtOnce = 4;
  const int aspects = prototype.aspect - glyph.aspect;
  int beyond = aspects * aspects / 4 - (threshold + 31) / 64;
  // Looks only before every fourth pair whether the glyph is beyond already. The answer may then
  // be too small, but its sign is right, since squares only add to it.
  for (std::size_t i = 0; i < glyph.zone_pairs.size() && (i % kAtOnce != 0 || beyond <= 0); ++i) {
    const int low = (glyph.zone_pairs[i] & 0xFF) - (prototype.zone_pairs[i] & 15);
    const int high = (glyph.zone_pairs[i] >> 8) - (prototype.zone_pairs[i] >> 4);
    beyond += low * low + high * high;
  }
  return 64 * beyond;
}

const CSEL_PROTOTYPE* csel_proto_first_match(const GlyphSteps& glyph, std::span<const CSEL_PROTOTYPE> prototypes,
                                             std::span<const int16_t> thresholds) {
  // Being exactly on the threshold doesn't count here, unlike in `csel_proto_within`. The pointer
  // goes into the given span, so a caller can take the index from it.
  for (std::size_t i = 0; i < prototypes.size(); ++i)
    if (csel_proto_margin(glyph, prototypes[i], thresholds[i]) < 0) return &prototypes[i];
  return nullptr;
}

}  // namespace tevk
