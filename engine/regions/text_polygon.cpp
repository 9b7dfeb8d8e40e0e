/*
 * Leaves the region uncut and its outline as it was; no pieces come back.
 */
#include "engine/regions/text_polygon.h"

namespace tevk {

std::vector<POLY_REGN*> polygon_from_lines(POLY_REGN&, double) { return {}; }
void staircase_from_lines(POLY_REGN&) {}
bool split_at_inner_edges(POLY_REGN&, double, std::vector<POLY_REGN*>&) { return false; }

}  // namespace tevk
