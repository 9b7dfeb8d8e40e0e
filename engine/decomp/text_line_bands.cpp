/*
 * Both functions have empty bodies, so a call changes neither buckets nor groups.
 */
#include "engine/decomp/text_line_bands.h"

namespace tevk {

void compute_clump_band(CLUMP_BUCKETS&, CHAR_GROUP&) {}
void compute_clump_bands(CLUMP_BUCKETS&) {}

}  // namespace tevk
