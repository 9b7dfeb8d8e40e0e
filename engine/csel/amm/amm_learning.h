#pragma once
#include "engine/csel/amm/amm_state.h"

namespace tevk {

/// Puts a sample to the prototype that it is like, or makes one of it.
void amm_group_add_sample(AMM_GROUP& group, AMM_SAMPLE sample);

}  // namespace tevk
