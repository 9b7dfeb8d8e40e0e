#include "engine/fwx/network_check.h"

namespace tevk {

std::optional<FWX_FEATURES> fwx_features(const FWX_BITMAP&) { return {}; }
FWX_BITMAP fwx_bitmap_cut_top(const FWX_BITMAP&) { return {}; }

}  // namespace tevk
