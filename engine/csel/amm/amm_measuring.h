#pragma once
#include <memory>

#include "engine/csel/amm/amm_state.h"

namespace tevk {

struct ClassifierInput;

/// Measures a character by the text line that it stands on; null when the line isn't known or too far away.
std::unique_ptr<AMM_IMAGE> amm_measure(const ClassifierInput& input);

}  // namespace tevk
