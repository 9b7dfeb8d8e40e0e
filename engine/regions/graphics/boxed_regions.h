#pragma once
namespace tevk {

struct BlockingPage;

/// Decides what frames with content are; whether a region changed.
bool retype_boxed_regions(BlockingPage& page);

}  // namespace tevk
