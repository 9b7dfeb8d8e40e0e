/*
 * Both steps return at once; the page's regions stay where they are.
 */
#include "engine/blocking/content_box.h"

namespace tevk {

void mark_regions_outside_content(BlockingPage&) {}
void collect_noise_regions(BlockingPage&) {}

}  // namespace tevk
