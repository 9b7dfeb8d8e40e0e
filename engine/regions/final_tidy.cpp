/*
 * None of these calls changes the page, and the number of joins is 0.
 */
#include "engine/regions/final_tidy.h"

namespace tevk {

int join_single_line_regions(BlockingPage&) { return 0; }
void join_box_contents(BlockingPage&) {}
void drop_small_text_regions(BlockingPage&, int) {}
void split_regions_by_line_count(BlockingPage&) {}
void split_regions_at_graphic_edges(BlockingPage&) {}

}  // namespace tevk
