#include "engine/decomp/alignment_scores.h"

namespace tevk {

void clump_alignment_pass(CLUMP_BUCKETS&) {}

}  // namespace tevk
