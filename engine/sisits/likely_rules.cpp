/*
 * Narrows the rules down to those whose expected features match the glyph. Each feature is reduced
 * to one of 20 levels, and a table built at compile time holds the rules that fit each level.
 * likely_rules intersects the sets for the levels found, so one feature that doesn't fit is enough
 * to drop a rule, and the result may be empty. The shape's crossings and side profiles must have
 * been measured before.
 */
#include "engine/sisits/likely_rules.h"

#include <algorithm>
#include <array>

#include "engine/sisits/polyline.h"
#include "engine/sisits/rule_levels.h"

namespace tevk {
namespace {

constexpr int kTopLevel = kFeatureLevels - 1;

enum Feature {
  row_shares = 0,  // five each
  column_shares = 5,
  row_means = 10,
  column_means = 15,
  deepest_bays = 20,  // left, right, top, bottom
  right_bay_place = 24,
};

// Dividing by 101 keeps 100 percent within the top level: 2000 / 101 = 19.
int level_of_percent(int percent) { return kFeatureLevels * percent / 101; }
int level_of_share(int part, int whole) { return whole == 0 ? 0 : std::min(kFeatureLevels * part / whole, kTopLevel); }

int bay_depth_level(const SIDE_PROFILE& side) {
  const int bay = polyline_highest_vertex(side.poly_a);
  const int depth = side.poly_a.y[bay];
  if (depth == 0) return 0;
  // Where the outline meets no ink at all, the bay goes right through and gets the top level
  // whatever its depth.
  const bool is_empty_row = side.poly.y[bay] == side.range;
  return is_empty_row ? kTopLevel : level_of_share(depth, side.range);
}

int bay_place_level(const SIDE_PROFILE& side) {
  const POLYLINE& bays = side.poly_a;
  const int bay = polyline_highest_vertex(bays);
  if (bays.y[bay] == 0) return kUnknownLevel;
  // The middle between the neighbouring vertices stands for the bay, which steadies the place when
  // its bottom is slanted.
  return level_of_share((bays.x[bay - 1] + bays.x[bay + 1]) >> 1, side.count);
}

/// The rules that fit each level of each feature.
using LikelyRules = std::array<std::array<RuleSet, kFeatureLevels>, kShapeFeatures>;
// Turns the table round: bit `level` of a rule's mask for a feature puts the rule into the set of
// that level.
consteval LikelyRules counted_rules() {
  LikelyRules rules;
  for (int rule = 0; rule < kRuleCount; ++rule)
    for (int feature = 0; feature < kShapeFeatures; ++feature)
      for (int level = 0; level < kFeatureLevels; ++level)
        if ((kRuleLevels[rule][feature] >> level & 1) != 0) rules[feature][level].add(rule);
  return rules;
}
consteval LikelyRules all_likely_rules() {
  // The sets below replace the counted ones. An empty set rules everything out, as for glyphs with
  // 16 percent or more empty columns, which is level 3 and above.
  LikelyRules rules = counted_rules();
  // Most glyphs have no empty rows; that tells little.
  rules[row_shares][0] = RuleSet::all().without(kRareRules).without({62});
  rules[row_shares][kTopLevel] = {};
  for (int level = 3; level < kFeatureLevels; ++level) rules[column_shares][level] = {};
  rules[deepest_bays][kTopLevel] = {6, 34, 52, 54, 59, 60, 62, 64, 88};
  return rules;
}
constexpr LikelyRules kLikelyRules = all_likely_rules();

}  // namespace

std::array<int, kShapeFeatures> feature_levels(const ShapeContext& shape) {
  std::array<int, kShapeFeatures> levels;
  const auto take_runs = [&](const SISITS_GLYPH& glyph, int shares, int means) {
    for (int runs = 0; runs < 5; ++runs) {
      levels[shares + runs] = level_of_percent(glyph.share(runs));
      // Without such rows the mean is 0, which would read as a place at the very top.
      levels[means + runs] = glyph.share(runs) == 0 ? kUnknownLevel : level_of_percent(glyph.mean(runs));
    }
  };
  take_runs(*shape.glyph, row_shares, row_means);
  take_runs(*shape.glyph_t, column_shares, column_means);
  int feature = deepest_bays;
  for (const SIDE_PROFILE* side : {shape.left, shape.right, shape.top, shape.bottom})
    levels[feature++] = bay_depth_level(*side);
  levels[right_bay_place] = bay_place_level(*shape.right);
  return levels;
}

RuleSet likely_rules(const ShapeContext& shape) {
  RuleSet rules = RuleSet::all().without(kRareRules);
  const std::array<int, kShapeFeatures> levels = feature_levels(shape);
  // An unknown level leaves the set as it is, so a missing feature excludes no rule.
  for (int feature = 0; feature < kShapeFeatures; ++feature)
    if (levels[feature] != kUnknownLevel) rules &= kLikelyRules[feature][levels[feature]];
  return rules;
}

}  // namespace tevk
