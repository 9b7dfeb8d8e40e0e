#pragma once

namespace tevk {

/// From now on this thread takes memory for small records from lists of free blocks. A page asks for hundreds of
/// thousands of them, which keeps a usual heap busy for a twentieth of the time.
void use_small_blocks();

}  // namespace tevk
