#include "engine/csel/amm/amm_passes.h"

namespace tevk {

ClassifierPlugin amm_plugin() { return {}; }

}  // namespace tevk
