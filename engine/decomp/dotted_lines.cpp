/*
 * Joins nothing: the call returns at once and the buckets stay as they are.
 */
#include "engine/decomp/dotted_lines.h"

namespace tevk {

void join_repeat_chains(CLUMP_BUCKETS&) {}

}  // namespace tevk
