#pragma once
namespace tevk {

struct BlockingPage;

/// Trims the regions to each other and gives them their final outlines.
void trim_and_polygonize_regions(BlockingPage& page);

}  // namespace tevk
