#pragma once

namespace tevk {

/// Has the heap lie in large memory pages where the system has them. Of the usual ones a page of print touches ten
/// thousand, and each first touch halts the program.
void use_large_pages();
/// Has threads that start from now on take from the same heap: their own lie in usual pages. Many threads at once would
/// wait for each other.
void share_large_pages();

}  // namespace tevk
