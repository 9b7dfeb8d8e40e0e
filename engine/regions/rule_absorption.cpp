/*
 * The call returns at once and leaves the page unchanged.
 */
#include "engine/regions/region_polygons.h"

namespace tevk {

void absorb_rule_lines_into_graphics(BlockingPage&) {}

}  // namespace tevk
