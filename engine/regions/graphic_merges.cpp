/*
 * The bodies are empty, so the page comes out of each call as it went in.
 */
#include "engine/regions/graphic_merges.h"

namespace tevk {

void merge_overlapping_boxes(BlockingPage&) {}
void merge_overlapping_graphics(BlockingPage&) {}
void group_graphic_fragments(BlockingPage&) {}
void join_stacked_graphics(BlockingPage&) {}
void mark_text_over_graphics(BlockingPage&) {}

}  // namespace tevk
