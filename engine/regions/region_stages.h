#pragma once
// The region stages, in the order in which blocking calls them.
namespace tevk {

struct BlockingPage;

/// Splits regions where the text size changes.
void size_split(BlockingPage& page);
/// Joins and splits regions until they are columns, paragraphs and captions.
void tidy_regions(BlockingPage& page);
/// Trims the regions to each other and gives them their final outlines.
void trim_and_polygonize_regions(BlockingPage& page);

}  // namespace tevk
