#pragma once
namespace tevk {

struct BlockingPage;

/// Cuts text regions that hold two columns, as the search for gaps leaves them on pages that lie askew.
void split_regions_at_gutters(BlockingPage& page);

}  // namespace tevk
