/*
 * Both calls return at once and leave the page unchanged.
 */
#include "engine/regions/region_splits.h"

namespace tevk {

void split_regions_at_width_jumps(BlockingPage&) {}
void split_regions_at_side_shifts(BlockingPage&) {}

}  // namespace tevk
