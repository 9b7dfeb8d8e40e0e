#include "engine/fwx/fwx_source.h"

namespace tevk {

ClassifierPlugin pcc_plugin() { return {}; }
bool pcc_join_bitmap(PIXELS&, const CHAR_RESULT&) { return false; }

}  // namespace tevk
