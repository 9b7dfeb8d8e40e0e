#include "engine/csel/amm/amm_passes.h"

namespace tevk {

int amm_precore_pass() { return 0; }
int amm_remove_ambigs_pass() { return 0; }
bool amm_i_group_majority(int) { return false; }

}  // namespace tevk
