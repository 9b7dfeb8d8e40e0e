#pragma once
#include <vector>

#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// Widens the matches of lines until they cover all of the lines, and leaves them in the order of the reference.
void widen_matches(const PAGE_PAIR& lines, std::vector<DIFF_LINK>& matches);

}  // namespace tevk
