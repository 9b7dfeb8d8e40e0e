#pragma once
namespace tevk {

struct BlockingPage;

/// Joins single lines side by side; answers how many joins were made.
int join_single_line_regions(BlockingPage& page);
void join_box_contents(BlockingPage& page);

}  // namespace tevk
