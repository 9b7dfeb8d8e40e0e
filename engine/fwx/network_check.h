#pragma once
// Small networks look at contours and bays: they know better than templates.
#include <optional>

#include "engine/fwx/template_search.h"

namespace tevk {

/// Confirms, changes or adds to what templates found. Answers a score for the cell, none when the network couldn't
/// tell.
std::optional<int> fwx_net_verify(FWX_MATCHES& found, const FWX_CELL& cell);

}  // namespace tevk
