#pragma once
// Cuts text regions where the look of their lines changes. New regions enter the list before the old one.
namespace tevk {

struct BlockingPage;

void split_regions_at_width_jumps(BlockingPage& page);
void split_regions_at_side_shifts(BlockingPage& page);

}  // namespace tevk
