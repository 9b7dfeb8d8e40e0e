#include "engine/sisits/sisits_source.h"

namespace tevk {

ClassifierPlugin sisits_plugin() { return {}; }

}  // namespace tevk
