#pragma once
#include <span>

#include "engine/fwx/fwx_types.h"
#include "tools/models/fwx/cell_samples.h"

namespace tevk {

struct NetworkPlan {
  int hidden_units = 0;
  int passes = 0;  // over all letters
};

/// A network that tells the classes of cells by their features. Its answer to a sure one is 1000.
FWX_NET learn_network(std::span<const CellSample> samples, const NetworkPlan& plan);

}  // namespace tevk
