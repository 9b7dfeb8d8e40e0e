#pragma once
// Makes a tree of the model out of what was counted.
#include "engine/chop/dim_tree.h"
#include "tools/models/costs/cost_counts.h"

namespace tevk {

/// What is believed before anything is counted.
struct TreePrior {
  double chance;      // of things to be right that nobody has seen
  double weight = 4;  // What is known without a detail counts as much as so many cases with it.
};

/// Each class that was seen often enough gets a root of its own; the default root holds all of them together.
DIM_TREE make_cost_tree(const TreeCounts& counts, const TreePrior& prior, int ignored_digits = 0);

}  // namespace tevk
