#include "engine/fcon/groups/pitch.h"

namespace tevk {

void detect_pitch_all_groups(FCON_STATE&) {}

}  // namespace tevk
