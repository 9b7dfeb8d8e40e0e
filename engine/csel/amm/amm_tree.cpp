#include "engine/csel/amm/amm_passes.h"

namespace tevk {

void amm_build_tree() {}

}  // namespace tevk
