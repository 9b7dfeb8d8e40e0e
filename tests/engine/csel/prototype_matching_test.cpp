/*
 * Compares prototype matching with a plain calculation of the same distances. One random glyph,
 * the same in each run because the seed is fixed, meets 150 prototypes that are at first all just
 * out of reach; then chosen ones are let in, so that one skipped or measured wrongly shows up.
 * Thresholds count in 64ths of a distance unit.
 */
#include "engine/csel/prototype_matching.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace tevk {
namespace {

// The expected distance is a quarter of the squared aspect difference, rounded down, plus the
// squared step differences of both zones in each pair. Aspects 63 and 60 add 9 / 4 = 2.
int distance_between(const CSEL_FEATURES& glyph, const CSEL_PROTOTYPE& prototype) {
  int distance = (prototype.aspect - glyph.aspect) * (prototype.aspect - glyph.aspect) / 4;
  for (std::size_t i = 0; i < kZonePairs.size(); ++i) {
    const int low = prototype.zone_pairs[i] % 16 - csel_zone_step(glyph.zones[kZonePairs[i].low]);
    const int high = prototype.zone_pairs[i] / 16 - csel_zone_step(glyph.zones[kZonePairs[i].high]);
    distance += low * low + high * high;
  }
  return distance;
}

TEST(PrototypeMatching, MeasuresEachOfManyPrototypes) {
  constexpr int kPrototypes = 150;  // more than are compared at once, and no multiple of it
  std::mt19937 random(1);
  CSEL_FEATURES glyph;
  std::ranges::generate(glyph.zones, [&] { return random() % 128; });
  glyph.aspect = 60;
  std::vector<CSEL_PROTOTYPE> prototypes(kPrototypes);
  std::vector<CSEL_LIMITS> limits(kPrototypes);
  std::vector<int> distances(kPrototypes);
  for (int i = 0; i < kPrototypes; ++i) {
    const int most = i % 4;  // some have the glyph's own zones
    const auto near_step = [&](int zone) {
      return std::clamp(csel_zone_step(glyph.zones[zone]) + static_cast<int>(random() % (2 * most + 1)) - most, 0, 15);
    };
    prototypes[i].aspect = 50 + random() % 20;
    std::ranges::transform(kZonePairs, prototypes[i].zone_pairs.begin(), [&](const ZonePair& pair) {
      return static_cast<uint8_t>(near_step(pair.high) << 4 | near_step(pair.low));
    });
    distances[i] = distance_between(glyph, prototypes[i]);
    limits[i].negated_threshold = static_cast<int16_t>(-64 * distances[i]);  // just not near
  }
  const auto match = [&] {
    constexpr int kClasses = 8;  // more prototypes than are looked at before the first is measured
    PrototypeTable table;
    // Class 0 has no prototypes, so only the seven others can come out as near.
    table.add_class({}, {});
    for (int i = 1; i < kClasses; ++i) table.add_class(prototypes, limits);
    const PrototypeMatch best = table.best_match(csel_proto_setup(glyph), kClasses - 1);
    const auto near = table.near_classes(csel_proto_setup(glyph));
    EXPECT_EQ(near.size(), best.kind != PrototypeMatch::none ? kClasses - 1 : 0);
    for (const auto& [code_class, of_class] : near) EXPECT_EQ(of_class.distance, best.distance) << int{code_class};
    return best;
  };
  EXPECT_EQ(match().kind, PrototypeMatch::none);
  // Each prototype let in gets a threshold one unit above its distance and so ends 64 below its
  // adjustment: 185 for number 149, 131 for 95, down to 36 for 0. The falling order makes the
  // newest one the best each time.
  for (const int i : {149, 95, 64, 31, 0}) {
    limits[i] = {.negated_threshold = static_cast<int16_t>(-64 * (distances[i] + 1)), .adjustment = int16_t(100 + i)};
    EXPECT_EQ(match().kind, PrototypeMatch::near) << i;
    EXPECT_EQ(match().distance, 100 + i - 64);
  }
  // Number 95 now comes to -64 and number 64 to -63. The first sure match in order wins, though
  // the other one is closer.
  limits[95].adjustment = 0;
  limits[64].adjustment = 1;
  EXPECT_EQ(match().kind, PrototypeMatch::sure);
  EXPECT_EQ(match().distance, 1 - 64) << "the first one";

  const GlyphSteps steps = csel_proto_setup(glyph);
  std::vector<int16_t> thresholds(kPrototypes, 0);
  for (int i = 0; i < kPrototypes; ++i) {
    EXPECT_EQ(csel_proto_margin(steps, prototypes[i], 64 * distances[i]), 0);
    EXPECT_TRUE(csel_proto_within(steps, prototypes[i], 64 * distances[i]));
    // A distance of 0 is left out, as its threshold would fall to -64.
    EXPECT_FALSE(distances[i] > 0 && csel_proto_within(steps, prototypes[i], 64 * distances[i] - 64));
  }
  EXPECT_EQ(csel_proto_first_match(steps, prototypes, thresholds), nullptr);
  thresholds[77] = static_cast<int16_t>(64 * distances[77] + 64);
  EXPECT_EQ(csel_proto_first_match(steps, prototypes, thresholds), &prototypes[77]);
}

}  // namespace
}  // namespace tevk
