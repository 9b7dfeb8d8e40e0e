#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Finds out which font groups are set in a fixed pitch.
void detect_pitch_all_groups(FCON_STATE& state);

}  // namespace tevk
