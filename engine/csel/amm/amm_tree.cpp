#include "engine/csel/amm/amm_tree.h"

namespace tevk {

void amm_build_tree() {}

}  // namespace tevk
