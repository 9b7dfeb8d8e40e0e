/*
 * Changes nothing in the regions and answers 0 for them.
 */
#include "engine/blocking/line_assign.h"

namespace tevk {

int repair_lines(const ISLIST<POLY_REGN>&) { return 0; }

}  // namespace tevk
