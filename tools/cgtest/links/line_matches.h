#pragma once
// Finds lines of two pages that seem to hold the same text.
#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// Lines and words of both pages that have no partner yet.
struct UNMATCHED_TEXT {
  PAGE_PAIR lines;
  PAGE_PAIR words;
};
UNMATCHED_TEXT find_unmatched_text(const PAGE_PAIR& pages);

/// Where most lines have several that are like them, as in tables, only equal text counts.
struct MATCH_MODE {
  bool is_first_pass = true;
  bool many_matches = false;  // stays set once it is
};
/// Links the lines of the reference to those of the result that are like them, the likest first.
void match_lines(UNMATCHED_TEXT& text, MATCH_MODE& mode);

}  // namespace tevk
