#include "engine/regions/region_stages.h"

namespace tevk {

void tidy_regions(BlockingPage&) {}

}  // namespace tevk
