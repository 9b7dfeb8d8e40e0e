#include "engine/regions/region_stages.h"

namespace tevk {

void trim_and_polygonize_regions(BlockingPage&) {}

}  // namespace tevk
