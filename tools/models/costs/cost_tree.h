#pragma once
// Makes a tree of the model out of what was counted.
#include "engine/chop/dim_tree.h"
#include "tools/models/costs/cost_counts.h"

namespace tevk {

/// Each class that was seen often enough gets a root of its own; the default root holds all of them together. `chance`
/// is how likely things are right that nobody has seen.
DIM_TREE make_cost_tree(const TreeCounts& counts, double chance, int ignored_digits = 0);

}  // namespace tevk
