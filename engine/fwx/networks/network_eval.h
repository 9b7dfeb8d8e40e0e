#pragma once
#include <span>
#include <vector>

#include "engine/fwx/fwx_types.h"
#include "engine/fwx/networks/cell_features.h"

namespace tevk {

/// Lays the weights out for the functions below. Goes before them, and after each change.
void fwx_net_prepare(FWX_NET& net);

/// One number for each output, the likeliest the greatest; empty when the network doesn't fit the inputs.
std::vector<int> fwx_net_forward(std::span<const int16_t> inputs, const FWX_NET& net);
std::vector<int> fwx_net_forward(const FWX_FEATURES& features, const FWX_NET& net);

}  // namespace tevk
