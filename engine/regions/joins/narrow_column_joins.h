#pragma once
namespace tevk {

struct BlockingPage;

/// Joins columns of numbers to their text; answers how many. `split_by_spacing` first cuts them where their spacing
/// changes.
int join_digit_columns(BlockingPage& page, bool split_by_spacing);
/// The same for bullets and list marks, which stay as they are.
int join_marker_columns(BlockingPage& page);

}  // namespace tevk
