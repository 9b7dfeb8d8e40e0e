#pragma once
namespace tevk {

struct BlockingPage;

void drop_small_text_regions(BlockingPage& page, int min_characters);
/// Obeys the page's largest number of lines.
void split_regions_by_line_count(BlockingPage& page);
void split_regions_at_graphic_edges(BlockingPage& page);

}  // namespace tevk
