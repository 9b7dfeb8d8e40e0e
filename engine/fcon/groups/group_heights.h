#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Measures the groups that lack heights by all their letters, or takes heights from neighbouring words.
void estimate_missing_heights(FCON_STATE& state);

}  // namespace tevk
