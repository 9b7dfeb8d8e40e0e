#pragma once
#include <array>

#include "engine/sisits/rule_set.h"
#include "engine/sisits/shape_context.h"

namespace tevk {

/// What tells the likely rules: shares of rows and columns by their runs of ink, where those lie, and the deepest bays;
/// each in so many levels.
constexpr int kShapeFeatures = 25;
constexpr int kFeatureLevels = 20;
constexpr int kUnknownLevel = -1;  // any rule may fit

std::array<int, kShapeFeatures> feature_levels(const ShapeContext& shape);

/// Rules for rare characters; they are tried when no other has decided.
constexpr RuleSet kRareRules{3, 21, 73, 74, 75, 76, 77, 78, 79, 80, 81, 82, 83, 84, 85, 86, 87};

/// The rules whose characters look like the glyph by its features. They are tried first.
RuleSet likely_rules(const ShapeContext& shape);

}  // namespace tevk
