#include "engine/fwx/cell_classify.h"

namespace tevk {

bool fwx_classify_cell(FWX_CELL&, const LineRows&) { return false; }

}  // namespace tevk
