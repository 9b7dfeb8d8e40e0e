#pragma once
namespace tevk {

struct BlockingPage;

/// Gives up small marked regions inside others.
void dissolve_small_marked_regions(BlockingPage& page);
/// Answers how many joins were made.
int join_overlapping_regions(BlockingPage& page);

}  // namespace tevk
