#pragma once
#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// Finds out how linked spans match: one to one, one with several, or several with several. Of these the first result
/// span gets the links to all reference spans, the first of which gets those to all result spans; the others lose
/// theirs.
void classify_matches(PAGE_PAIR& pair);

}  // namespace tevk
