#pragma once
#include "engine/csel/amm/amm_state.h"

namespace tevk {

/// Puts a sample to the prototype that it is like, or makes one of it. Null when it was left undecided.
AMM_PROTO* amm_group_add_sample(AMM_GROUP& group, AMM_SAMPLE sample);
/// Decides what was left undecided.
void amm_update_all_groups();

}  // namespace tevk
