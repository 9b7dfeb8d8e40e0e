#pragma once
// Settles which text belongs to a graphic, and keeps the lines of neighbouring regions apart, until nothing changes.
namespace tevk {

struct BlockingPage;

void trim_boxes(BlockingPage& page);
void retrim_changed_regions(BlockingPage& page);

}  // namespace tevk
