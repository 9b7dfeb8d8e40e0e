/*
 * Returns a default map; the other two calls change nothing.
 */
#include "engine/regions/final_tidy.h"

namespace tevk {

RegionMap build_region_map(const BlockingPage&) { return {}; }
void show_region_map(const RegionMap&) {}
void demote_text_in_graphics(BlockingPage&, const RegionMap&) {}

}  // namespace tevk
