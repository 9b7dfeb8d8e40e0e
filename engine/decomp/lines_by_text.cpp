/*
 * The body is empty, so a call leaves the region's lines unchanged.
 */
#include "engine/decomp/lines_by_text.h"

namespace tevk {

void retype_lines_by_text(POLY_REGN&, CLUMP_BUCKETS&) {}

}  // namespace tevk
