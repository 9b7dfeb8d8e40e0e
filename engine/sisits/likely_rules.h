#pragma once
#include "engine/sisits/rule_set.h"
#include "engine/sisits/shape_context.h"

namespace tevk {

/// The rules whose characters look like the glyph by its runs of ink and its deepest bays. They are tried first.
RuleSet likely_rules(const ShapeContext& shape);

}  // namespace tevk
