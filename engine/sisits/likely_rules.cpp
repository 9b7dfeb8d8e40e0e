#include "engine/sisits/likely_rules.h"

#include <algorithm>
#include <array>

#include "engine/sisits/polyline.h"

namespace tevk {
namespace {

constexpr int kLevels = 20;
constexpr int kTopLevel = kLevels - 1;
constexpr int kUnknownLevel = -1;

enum Feature {
  row_shares = 0,  // five each
  column_shares = 5,
  row_means = 10,
  column_means = 15,
  deepest_bays = 20,  // left, right, top, bottom
  right_bay_place = 24,
  feature_count = 25,
};
using Levels = std::array<int, feature_count>;

int level_of_percent(int percent) { return kLevels * percent / 101; }
int level_of_share(int part, int whole) { return whole == 0 ? 0 : std::min(kLevels * part / whole, kTopLevel); }

int bay_depth_level(const SIDE_PROFILE& side) {
  const int bay = polyline_highest_vertex(side.poly_a);
  const int depth = side.poly_a.y[bay];
  if (depth == 0) return 0;
  const bool is_empty_row = side.poly.y[bay] == side.range;
  return is_empty_row ? kTopLevel : level_of_share(depth, side.range);
}

int bay_place_level(const SIDE_PROFILE& side) {
  const POLYLINE& bays = side.poly_a;
  const int bay = polyline_highest_vertex(bays);
  if (bays.y[bay] == 0) return kUnknownLevel;
  return level_of_share((bays.x[bay - 1] + bays.x[bay + 1]) >> 1, side.count);
}

Levels levels_of(const ShapeContext& shape) {
  Levels levels;
  const auto take_runs = [&](const SISITS_GLYPH& glyph, int shares, int means) {
    for (int runs = 0; runs < 5; ++runs) {
      levels[shares + runs] = level_of_percent(glyph.share(runs));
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

/// Rules for rare characters; they are tried when no other has decided.
constexpr RuleSet kRareRules{3, 21, 73, 74, 75, 76, 77, 78, 79, 80, 81, 82, 83, 84, 85, 86, 87};

RuleSet rules_for(int feature, int level) {
  if ((feature == row_shares && level == kTopLevel) || (feature == column_shares && level >= 3)) return {};
  if (feature == row_shares && level == 0) return RuleSet::all().without(RuleSet{62});
  if (feature == deepest_bays && level == kTopLevel) return {6, 34, 52, 54, 59, 60, 62, 64, 88};
  return RuleSet::all();
}

}  // namespace

RuleSet likely_rules(const ShapeContext& shape) {
  RuleSet rules = RuleSet::all().without(kRareRules);
  const Levels levels = levels_of(shape);
  for (int feature = 0; feature < feature_count; ++feature)
    if (levels[feature] != kUnknownLevel) rules &= rules_for(feature, levels[feature]);
  return rules;
}

}  // namespace tevk
