#pragma once
#include "host/page/page.h"

namespace tevk {

/// Adds the straight rule lines inside a rectangle of the page's ink to its lines.
void find_page_lines(CPage& page, const tagRECT& area);

}  // namespace tevk
