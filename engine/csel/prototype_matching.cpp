#include "engine/csel/prototype_matching.h"

#include <algorithm>

namespace tevk {
namespace {

void put_prototype(PrototypeRun::Group& group, int lane, const CSEL_PROTOTYPE& prototype) {
  for (std::size_t k = 0; k < kZonePairs.size(); ++k) {
    group.zones[kZonePairs[k].low][lane] = prototype.zone_pairs[k] % 16;
    group.zones[kZonePairs[k].high][lane] = prototype.zone_pairs[k] / 16;
  }
  group.aspects[lane] = prototype.aspect;
}

/// The distance of each prototype less its threshold, or what was above 0 in all lanes on the way to it.
Lanes distances_beyond(const GlyphSteps& glyph, const PrototypeRun::Group& group) {
  constexpr int kZonesAtOnce = 10;
  const Lanes aspects = group.aspects - glyph.aspect;
  Lanes beyond = (aspects * aspects >> 2) - group.thresholds;
  for (int from = 0; from < kZoneCount && any_lane(beyond <= 0); from += kZonesAtOnce)
    for (int zone = from; zone < from + kZonesAtOnce; ++zone) {
      const Lanes steps = lanes_of_bytes(std::bit_cast<uint64_t>(group.zones[zone])) - glyph.zones[zone];
      beyond += steps * steps;
    }
  return beyond;
}

}  // namespace

GlyphSteps csel_proto_setup(const CSEL_FEATURES& features) {
  GlyphSteps glyph;
  std::ranges::transform(features.zones, glyph.zones.begin(),
                         [](uint8_t zone) { return all_lanes(csel_zone_step(zone)); });
  glyph.aspect = all_lanes(features.aspect);
  return glyph;
}

PrototypeRun::PrototypeRun(std::span<const CSEL_PROTOTYPE> prototypes, std::span<const CSEL_LIMITS> limits)
    : groups((prototypes.size() + kLaneCount - 1) / kLaneCount), prototypes(prototypes), limits(limits) {
  for (Group& group : groups) group.thresholds = all_lanes(-1);  // out of reach
  for (std::size_t i = 0; i < prototypes.size(); ++i) {
    Group& group = groups[i / kLaneCount];
    put_prototype(group, i % kLaneCount, prototypes[i]);
    group.thresholds[i % kLaneCount] = static_cast<int16_t>(-((limits[i].negated_threshold + 32) >> 6));
  }
}

PrototypeMatch csel_proto_best_match(const GlyphSteps& glyph, const PrototypeRun& run) {
  PrototypeMatch best;
  for (std::size_t k = 0; k < run.groups.size(); ++k) {
    const Lanes beyond = distances_beyond(glyph, run.groups[k]);
    for (LaneSet near(beyond < 0); !near.empty(); near.drop_first()) {
      const std::size_t i = k * kLaneCount + near.first();
      const auto [negated_threshold, adjustment, join_limit] = run.limits[i];
      const int distance = 64 * beyond[near.first()] + adjustment;
      if (distance < 0)
        return {PrototypeMatch::sure, distance, true, &run.prototypes[i], -(adjustment + negated_threshold)};
      best.kind = PrototypeMatch::near;
      best.distance = std::min(best.distance, distance);
      best.against_join |= distance < join_limit;
    }
  }
  return best;
}

bool csel_proto_within(const GlyphSteps& glyph, int threshold, const CSEL_PROTOTYPE& prototype) {
  PrototypeRun::Group group;
  put_prototype(group, 0, prototype);
  group.thresholds = all_lanes((threshold + 31) >> 6);
  return distances_beyond(glyph, group)[0] <= 0;
}

}  // namespace tevk
