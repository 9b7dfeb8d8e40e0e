#pragma once
namespace tevk {

struct BlockingPage;

/// Whether text went into a graphic.
bool trim_text(BlockingPage& page);

}  // namespace tevk
