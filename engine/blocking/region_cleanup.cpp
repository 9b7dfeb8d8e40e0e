/*
 * Leaves the page and its regions as they are, and answers 0.
 */
#include "engine/blocking/region_cleanup.h"

namespace tevk {

void remove_thin_regions(BlockingPage&) {}
int cleanup_small_regions(ISLIST<POLY_REGN>&, const BlockingPage&, CleanupScale) { return 0; }
void absorb_small_graphics(BlockingPage&) {}

}  // namespace tevk
