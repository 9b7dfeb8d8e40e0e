#pragma once
// Small networks look at contours and bays, where templates aren't sure.
#include <optional>
#include <span>

#include "engine/fwx/cell_features.h"
#include "engine/fwx/template_search.h"

namespace tevk {

/// One number for each output; empty when the inputs don't fit the network.
std::vector<int> fwx_net_forward(std::span<const int> inputs, const FWX_NET& net);

/// Confirms, changes or adds to what templates found. Answers a score for the cell, none when the network couldn't
/// tell.
std::optional<int> fwx_net_verify(FWX_MATCHES& matches, const FWX_CELL& cell);

/// The part above the first white row, with its white cut off; empty when there is none.
FWX_BITMAP fwx_bitmap_cut_top(const FWX_BITMAP& bitmap);

}  // namespace tevk
