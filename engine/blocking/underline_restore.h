#pragma once

namespace tevk {

struct BlockingPage;

/// Gives groups that were set aside or held out back to their lines, or lines of their own, and cuts members that reach
/// into another line. What turns out as noise is dropped, and so are lines that end up empty.
void restore_underlines(BlockingPage& page);

}  // namespace tevk
