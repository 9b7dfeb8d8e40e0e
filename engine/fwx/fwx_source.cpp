#include "engine/fwx/fwx_source.h"

namespace tevk {

ClassifierPlugin fwx_plugin() { return {}; }

}  // namespace tevk
