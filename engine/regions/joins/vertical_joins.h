#pragma once
// Joins regions that stand one above the other.
namespace tevk {

struct BlockingPage;

void join_regions_vertically(BlockingPage& page);

}  // namespace tevk
