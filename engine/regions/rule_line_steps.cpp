/*
 * All four calls return at once and leave the page, its rules and regions unchanged.
 */
#include "engine/regions/graphic_steps.h"
#include "engine/regions/region_splits.h"

namespace tevk {

void join_graphics_across_rules(BlockingPage&) {}
void mark_captions_below_graphics(BlockingPage&) {}
void demote_vertical_strips(BlockingPage&) {}
void split_regions_at_rules(BlockingPage&) {}

}  // namespace tevk
