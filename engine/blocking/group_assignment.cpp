#include "engine/blocking/line_assign.h"

namespace tevk {

double assign_lines(const ISLIST<POLY_REGN>&, int, SKEW_LINE_SET&) { return 0; }

}  // namespace tevk
