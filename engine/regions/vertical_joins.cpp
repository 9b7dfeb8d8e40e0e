/*
 * Leaves the page's regions as they are and answers 0 joins.
 */
#include "engine/regions/vertical_joins.h"

namespace tevk {

void join_regions_vertically(BlockingPage&) {}
void dissolve_small_marked_regions(BlockingPage&) {}
int join_overlapping_regions(BlockingPage&) { return 0; }

}  // namespace tevk
