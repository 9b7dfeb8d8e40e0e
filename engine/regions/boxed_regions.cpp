/*
 * Changes no region's type and answers false for every page.
 */
#include "engine/regions/trimming.h"

namespace tevk {

bool retype_boxed_regions(BlockingPage&) { return false; }

}  // namespace tevk
