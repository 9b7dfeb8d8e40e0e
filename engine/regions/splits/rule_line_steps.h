#pragma once
namespace tevk {

struct BlockingPage;

void split_regions_at_rules(BlockingPage& page);
/// Joins the parts of a graphic that a rule line runs through.
void join_graphics_across_rules(BlockingPage& page);
void mark_captions_below_graphics(BlockingPage& page);
/// Sets upright strips of text aside for the turned pass over the page.
void demote_vertical_strips(BlockingPage& page);

}  // namespace tevk
