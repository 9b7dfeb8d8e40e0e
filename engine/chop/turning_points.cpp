/*
 * Leaves the chop as it is, whatever the number.
 */
#include "engine/chop/cut_selection.h"

namespace tevk {

void chop_tangents(CHOP&, int) {}

}  // namespace tevk
