#include "engine/csel/prototype_matching.h"

#include <algorithm>
#include <bit>

namespace tevk {
namespace {

constexpr int16_t kOutOfReach = -1;  // a threshold

/// Zones are looked at in steps: distances only grow, and most prototypes are out of reach after the first few.
constexpr std::size_t kPairsAtOnce = 4;
static_assert(kZonePairs.size() % kPairsAtOnce == 0);

inline bool is_any_negative(const PrototypeRun::Numbers& numbers) {
  const auto words = std::bit_cast<std::array<uint64_t, 4>>(numbers);
  return ((words[0] | words[1] | words[2] | words[3]) & 0x8000'8000'8000'8000) != 0;
}

void put_prototype(PrototypeRun::Group& group, int lane, const CSEL_PROTOTYPE& prototype) {
  for (std::size_t k = 0; k < kZonePairs.size(); ++k) {
    const int low = prototype.zone_pairs[k] % 16, high = prototype.zone_pairs[k] / 16;
    group.zone_pairs[k][lane] = static_cast<int16_t>(high << 8 | low);
  }
  group.aspects[lane] = prototype.aspect;
}

}  // namespace

GlyphSteps csel_proto_setup(const CSEL_FEATURES& features) {
  GlyphSteps glyph;
  const auto step = [&](int zone) { return static_cast<int16_t>(csel_zone_step(features.zones[zone])); };
  std::ranges::transform(kZonePairs, glyph.zones.begin(), [&](const ZonePair& pair) {
    return GlyphSteps::Pair{step(pair.low), step(pair.high)};
  });
  glyph.aspect = features.aspect;
  return glyph;
}

PrototypeRun::PrototypeRun(std::span<const CSEL_PROTOTYPE> prototypes, std::span<const CSEL_LIMITS> limits)
    : groups((prototypes.size() + kAtOnce - 1) / kAtOnce), prototypes(prototypes), limits(limits) {
  for (Group& group : groups) group.thresholds = Numbers{} + kOutOfReach;
  for (std::size_t i = 0; i < prototypes.size(); ++i) {
    Group& group = groups[i / kAtOnce];
    put_prototype(group, i % kAtOnce, prototypes[i]);
    group.thresholds[i % kAtOnce] = static_cast<int16_t>(-((limits[i].negated_threshold + 32) >> 6));
  }
}

#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v4", "arch=x86-64-v3", "default")]]
#endif
PrototypeMatch
csel_proto_best_match(const GlyphSteps& glyph, const PrototypeRun& run) {
  using Numbers = PrototypeRun::Numbers;
  constexpr int kMarksAtOnce = 4;  // in a word
  PrototypeMatch best;
  for (std::size_t k = 0; k < run.groups.size(); ++k) {
    const PrototypeRun::Group& group = run.groups[k];
    const Numbers aspects = group.aspects - glyph.aspect;
    Numbers beyond = (aspects * aspects >> 2) - group.thresholds;
    for (std::size_t first = 0; first < group.zone_pairs.size() && is_any_negative(beyond); first += kPairsAtOnce) {
      for (std::size_t i = first; i < first + kPairsAtOnce; ++i) {
        const Numbers low = (group.zone_pairs[i] & 0xFF) - glyph.zones[i].low;
        const Numbers high = (group.zone_pairs[i] >> 8) - glyph.zones[i].high;
        beyond += low * low + high * high;
      }
    }
    const auto near = std::bit_cast<std::array<uint64_t, PrototypeRun::kAtOnce / kMarksAtOnce>>(beyond < 0);
    for (std::size_t word = 0; word < near.size(); ++word) {
      for (uint64_t marks = near[word] & 0x0001'0001'0001'0001; marks != 0; marks &= marks - 1) {
        const std::size_t lane = kMarksAtOnce * word + std::countr_zero(marks) / 16;
        const std::size_t i = PrototypeRun::kAtOnce * k + lane;
        const auto [negated_threshold, adjustment, join_limit] = run.limits[i];
        const int distance = 64 * beyond[lane] + adjustment;
        if (distance < 0)
          return {PrototypeMatch::sure, distance, true, &run.prototypes[i], -(adjustment + negated_threshold)};
        best.kind = PrototypeMatch::near;
        best.distance = std::min(best.distance, distance);
        best.against_join |= distance < join_limit;
      }
    }
  }
  return best;
}

}  // namespace tevk
