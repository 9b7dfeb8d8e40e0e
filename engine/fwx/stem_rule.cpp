#include "engine/fwx/stem_rule.h"

namespace tevk {

void fwx_stem_rule(FWX_CELL&, bool) {}

}  // namespace tevk
