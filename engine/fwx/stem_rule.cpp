#include "engine/fwx/cell_classify.h"

namespace tevk {

void fwx_stem_rule(FWX_CELL&, bool) {}

}  // namespace tevk
