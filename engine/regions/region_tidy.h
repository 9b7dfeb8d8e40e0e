#pragma once
namespace tevk {

struct BlockingPage;

/// Joins and splits regions until they are columns, paragraphs and captions.
void tidy_regions(BlockingPage& page);

}  // namespace tevk
