#pragma once
#include <span>

#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// Links the words of lines that match each other, in the order of the reference. Words that are left over between
/// linked ones get linked too, and one that is broken at the end of a line on both pages becomes a single one.
void link_words(PAGE_PAIR& words, std::span<const DIFF_LINK> line_matches);

}  // namespace tevk
