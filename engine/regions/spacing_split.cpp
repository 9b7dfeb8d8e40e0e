/*
 * The call returns at once, whichever regions are asked for.
 */
#include "engine/regions/region_splits.h"

namespace tevk {

void split_regions_by_spacing(BlockingPage&, SplitRegions) {}

}  // namespace tevk
