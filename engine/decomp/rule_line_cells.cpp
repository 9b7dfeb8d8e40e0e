/*
 * Consists of one function with an empty body, which marks no cells.
 */
#include "engine/decomp/rule_line_cells.h"

namespace tevk {

void mark_line_cells(const DecompositionRun&, POLY_REGN&, const RegionMaps&) {}

}  // namespace tevk
