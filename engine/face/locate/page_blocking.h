#pragma once
#include "engine/blocking/blocking_page.h"

namespace tevk {

struct PPARSE_CONTEXT;

/// What was found of a page so far, to be blocked.
BlockingPage blocking_page(PPARSE_CONTEXT& context, const PIXELS& image);

/// From regions with groups to regions with text lines, in reading order and as polygons: the whole of blocking.
void block_page(BlockingPage& page);

}  // namespace tevk
