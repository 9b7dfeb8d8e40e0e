#pragma once
#include "host/base/list.h"

namespace tevk {

struct BlockingPage;

/// Whether the page's text runs from top to bottom. The regions get the lines of the upright layout.
bool auto_orient(BlockingPage& page);

}  // namespace tevk
