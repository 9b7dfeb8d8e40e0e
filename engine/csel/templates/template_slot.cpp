#include "engine/csel/csel_source.h"

namespace tevk {

ClassifierPlugin stpm_plugin() { return {}; }

}  // namespace tevk
