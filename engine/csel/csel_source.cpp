#include "engine/csel/csel_source.h"

namespace tevk {

ClassifierPlugin csel_plugin() { return {}; }

}  // namespace tevk
