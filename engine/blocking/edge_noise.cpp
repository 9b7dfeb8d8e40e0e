/*
 * Both steps return at once and leave the page's regions as they were.
 */
#include "engine/blocking/noise_removal.h"

namespace tevk {

void remove_edge_noise(BlockingPage&) {}
void clean_box_table_regions(BlockingPage&) {}

}  // namespace tevk
