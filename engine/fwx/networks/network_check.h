#pragma once
// Small networks look at contours and bays: they know better than templates.
#include <optional>

#include "engine/fwx/templates/template_search.h"

namespace tevk {

/// Confirms, changes or adds to what templates found. Answers a score for the cell, none when the network couldn't
/// tell.
std::optional<int> fwx_net_verify(FWX_MATCHES& found, const FWX_CELL& cell);
/// The same where the network may help. Where one class is near and all others are far, that one counts as confirmed,
/// and where none is near, nothing changes: most cells are spared the network, and the features that it looks at.
std::optional<int> fwx_net_verify_doubts(FWX_MATCHES& found, const FWX_CELL& cell);

}  // namespace tevk
