/*
 * The call returns at once and leaves the page unchanged.
 */
#include "engine/regions/region_polygons.h"

namespace tevk {

void build_region_polygons(BlockingPage&) {}

}  // namespace tevk
