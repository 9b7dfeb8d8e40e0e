/*
 * Marks no repeats, and answers null to each search.
 */
#include "engine/decomp/clump_repeats.h"

namespace tevk {

void find_bucket_repeats(CLUMP_BUCKETS&) {}
CHAR_GROUP* next_clump(CLUMP_BUCKETS&, const CHAR_GROUP&, Axis, const ClumpReach&) { return nullptr; }

}  // namespace tevk
