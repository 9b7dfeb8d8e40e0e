#pragma once
namespace tevk {

struct BlockingPage;

/// Joins headings whose letters stand so far apart that each became a region of its own. Answers how many joins were
/// made.
int join_spaced_headings(BlockingPage& page);

}  // namespace tevk
