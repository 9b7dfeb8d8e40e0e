#pragma once
namespace tevk {

struct BlockingPage;

// Join columns of numbers, and of bullets or list marks, to their text; answer how many. `split_by_spacing` first cuts
// them where their spacing changes.
int join_digit_columns(BlockingPage& page, bool split_by_spacing);
int join_marker_columns(BlockingPage& page, bool split_by_spacing);

}  // namespace tevk
