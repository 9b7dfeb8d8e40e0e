#pragma once
// Tells what is printed on the page from what lies around it: punch holes, the dark edge of a book, a scanner's lid.
namespace tevk {

struct BlockingPage;

/// Finds the box of the page's content and puts it into the tree. What lies outside becomes noise, but for columns of
/// vertical text, which become graphics.
void mark_regions_outside_content(BlockingPage& page);

/// Moves noise regions of the tree that nobody asked for to the other regions.
void collect_noise_regions(BlockingPage& page);

}  // namespace tevk
