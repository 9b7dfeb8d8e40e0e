/*
 * The body is empty, so region and page stay as they are.
 */
#include "engine/decomp/line_parts.h"

namespace tevk {

void mark_line_part_clumps(POLY_REGN&, CPage&) {}

}  // namespace tevk
