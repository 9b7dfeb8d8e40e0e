#pragma once
namespace tevk {

struct BlockingPage;

/// Finds the box of the page's content; what lies outside becomes noise, or the margin of a facing page.
void mark_regions_outside_content(BlockingPage& page);

/// Moves noise regions of the tree that nobody asked for to the other regions.
void collect_noise_regions(BlockingPage& page);

}  // namespace tevk
