/*
 * Leaves the cell it is given exactly as it was.
 */
#include "engine/fwx/cell_classify.h"

namespace tevk {

void fwx_cyrillic_rule(FWX_CELL&) {}

}  // namespace tevk
