/*
 * Works out the area up to which an outline in a region counts as noise. A table gives a first
 * limit by dot area, which the language and the specks then shift. find_noise_limit applies its
 * rules one after another, and later ones may override earlier ones, so their order matters. Two
 * thresholds, 0 by default, switch on the rules for thick strokes and for dots alone.
 */
#include "engine/blocking/noise/noise_limit.h"

#include <algorithm>
#include <array>

#include "engine/blocking/noise/dot_measures.h"
#include "engine/model/regions/region.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD heeds_thick_strokes{0};
INT_THRESHOLD goes_by_dots_alone{0};  // whatever else speaks for or against a speck

constexpr int kGerman = 1;
constexpr int kHungarian = 19;

/// The limit grows by one at each of these dot areas, counted in half pixels.
struct LimitTable {
  int first;
  std::array<int, 9> steps;

  // The steps must ascend, and a size equal to a step has passed it.
  int at(int dot_size) const {
    return first + static_cast<int>(std::ranges::upper_bound(steps, dot_size) - steps.begin());
  }
};
constexpr LimitTable kUsualLimits{1, {7, 10, 13, 16, 19, 23, 27, 31, 35}};
constexpr LimitTable kSpeckledLimits{3, {8, 15, 17, 19, 22, 26, 30, 34, 38}};

bool has_many_specks(const POLY_REGN& region, const SpeckCounts& specks) {
  constexpr float kLargeDot = 6, kManyShare = 0.1f;
  return specks.tiny[region.dot_area <= kLargeDot ? 1 : 2] > kManyShare * specks.groups;
}

float removed_share(const POLY_REGN& region, const SpeckCounts& specks) {
  const int removed = region.removed_from_lines.total + region.removed_held_out.total + region.removed_set_aside.total;
  return specks.groups > 0 ? static_cast<float>(removed) / specks.groups : 0;
}

/// By the size of the dots. Languages whose letters carry many of them lose less.
int limit_by_dots(const POLY_REGN& region, const SpeckCounts& specks) {
  constexpr float kNoisy = 0.1f;
  // A dot area of 5 gives 10 - 1 = 9, which passes the 7 of the usual table but not the 10, for a
  // limit of 2.
  const int dot_size = static_cast<int>(2 * (region.dot_area + 0.1f)) - 1;
  int limit = kUsualLimits.at(dot_size);
  if (region.language == kGerman && limit > 1) --limit;
  // This replaces the limit, the cut for German included, while the cut below applies to either
  // table.
  if (has_many_specks(region, specks)) limit = kSpeckledLimits.at(dot_size);
  if ((region.language == kHungarian || region.noise_stat > kNoisy) && limit > 1) --limit;
  return limit;
}

}  // namespace

bool has_thick_strokes(const POLY_REGN& region) {
  constexpr float kThick = 4;
  return heeds_thick_strokes && region.stroke_width > kThick;
}

NoiseLimit find_noise_limit(const POLY_REGN& region, const SpeckCounts& specks) {
  constexpr float kBrokenLetters = 1.265f, kWholeLetters = 1.15f;  // outlines in a group
  constexpr float kCleanedShare = 0.03f, kSpeckledShare = 0.05f;
  constexpr float kLargeDot = 30, kLargeDotOfThickStroke = 15;
  constexpr int kLargestByDots = 8;

  const float dot = region.dot_area;
  const bool is_thick = has_thick_strokes(region);
  NoiseLimit limit{limit_by_dots(region, specks)};
  const bool has_parts = region.outlines_per_group > kBrokenLetters;
  // Groups of many parts that have lost little so far are taken for broken letters, whose pieces a
  // higher limit would remove.
  if (has_parts && removed_share(region, specks) < kCleanedShare) limit.area = 1;
  if (is_thick && region.speck_share > kSpeckledShare) limit.area = std::max(limit.area, static_cast<int>(dot) / 2);
  if (dot > kLargeDot) limit = {static_cast<int>(dot / 3), true};
  if (is_thick && region.outlines_per_group < kWholeLetters && dot > kLargeDotOfThickStroke) {
    limit.area = static_cast<int>(0.67f * dot);
  }
  // Never below the limit found so far unless that exceeds 8: a dot of 12 gives 9, cut to 8.
  if (goes_by_dots_alone) limit = {std::min(std::max(static_cast<int>(0.8f * dot), limit.area), kLargestByDots), true};
  return limit;
}

}  // namespace tevk
