/*
 * Leaves lines and regions unchanged, as both functions have empty bodies.
 */
#include "engine/blocking/x_heights.h"

namespace tevk {

void apply_line_metrics(TEXT_LINE&) {}
void apply_region_line_metrics(const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
