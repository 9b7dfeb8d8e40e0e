#pragma once
// What is left to do between the regions once they have their outlines.
namespace tevk {

struct BlockingPage;

void merge_overlapping_boxes(BlockingPage& page);
void merge_overlapping_graphics(BlockingPage& page);
void group_graphic_fragments(BlockingPage& page);
void join_stacked_graphics(BlockingPage& page);
void mark_text_over_graphics(BlockingPage& page);

}  // namespace tevk
