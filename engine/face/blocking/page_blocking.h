#pragma once
#include "engine/blocking/blocking_page.h"

namespace tevk {

/// From regions with groups to regions with text lines, in reading order and as polygons: the whole of blocking.
void block_page(BlockingPage& page);

}  // namespace tevk
