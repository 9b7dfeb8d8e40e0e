/*
 * Answers without looking at the arguments: no output values, and no score for a cell.
 */
#include "engine/fwx/network_check.h"

namespace tevk {

std::vector<int> fwx_net_forward(std::span<const int>, const FWX_NET&) { return {}; }
std::optional<int> fwx_net_verify(FWX_MATCHES&, const FWX_CELL&) { return {}; }

}  // namespace tevk
