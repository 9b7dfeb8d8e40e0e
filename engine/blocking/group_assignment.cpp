/*
 * Answers zero for the lines and reports no separator, whatever the input.
 */
#include "engine/blocking/line_assign.h"

namespace tevk {

double assign_lines(const ISLIST<POLY_REGN>&, int, std::optional<double>, SKEW_LINE_SET*) { return 0; }
bool has_separator_between(int, int, int, int) { return false; }

}  // namespace tevk
