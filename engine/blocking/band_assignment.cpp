/*
 * Answers 0 for any regions and leaves them unchanged.
 */
#include "engine/blocking/band_assignment.h"

namespace tevk {

void region_height_census(const ISLIST<POLY_REGN>&, int) {}
double find_region_skew_lines(const ISLIST<POLY_REGN>&, int) { return 0; }

}  // namespace tevk
