/*
 * Gives fixed answers whatever regions are passed: no join, no rule between them, a gap of 0 and
 * no neighbour.
 */
#include "engine/regions/region_pair_tests.h"

namespace tevk {

bool regions_may_join(const POLY_REGN&, const POLY_REGN&) { return false; }
bool rule_between_stacked_regions(const POLY_REGN&, const POLY_REGN&) { return false; }
int region_line_gap(const POLY_REGN&, const POLY_REGN&) { return 0; }
POLY_REGN* right_neighbour_region(const POLY_REGN&, const ISLIST<POLY_REGN>&) { return nullptr; }

}  // namespace tevk
