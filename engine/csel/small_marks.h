#pragma once
// Tells dashes, commas and full stops by their size and place.
#include "engine/csel/csel_state.h"

namespace tevk {

/// Whether the glyph is one of them, or can't be a letter for its size. It may still go without a decision.
bool try_small_mark(CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state);

}  // namespace tevk
