#pragma once
namespace tevk {

struct BlockingPage;

/// Whether a graphic was merged into another.
bool trim_graphics(BlockingPage& page);

}  // namespace tevk
