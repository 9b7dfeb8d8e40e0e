#pragma once
#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// Makes spans of the words of both pages, and links those that stand for the same word, wherever it stands.
void align_pages(PAGE_PAIR& pages);

}  // namespace tevk
