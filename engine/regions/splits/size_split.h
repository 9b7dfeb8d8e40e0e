#pragma once
namespace tevk {

struct BlockingPage;

/// Splits regions where the text size changes.
void size_split(BlockingPage& page);

}  // namespace tevk
