/*
 * Both calls leave the page as it is, and the count is 0.
 */
#include "engine/regions/fillin_rules.h"

namespace tevk {

void attach_fillin_rules(BlockingPage&) {}
int join_ring_marks(BlockingPage&) { return 0; }

}  // namespace tevk
