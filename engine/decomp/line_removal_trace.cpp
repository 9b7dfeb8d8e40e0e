/*
 * The body is empty: nothing is traced and the tree stays unchanged.
 */
#include "engine/decomp/line_removal_trace.h"

namespace tevk {

void trace_and_separate_lines(const PIXELS&, DLIST<POLY_BASE>&, const LineRemoval&) {}

}  // namespace tevk
