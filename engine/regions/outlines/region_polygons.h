#pragma once
// The final outlines of the regions.
namespace tevk {

struct BlockingPage;

void build_region_polygons(BlockingPage& page);

}  // namespace tevk
