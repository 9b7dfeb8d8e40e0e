#pragma once
#include <vector>

#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// Of the lines' links, those that fit together best: in the order of the reference, and mostly in that of the result.
std::vector<DIFF_LINK> chain_line_matches(PAGE_PAIR& lines);

}  // namespace tevk
