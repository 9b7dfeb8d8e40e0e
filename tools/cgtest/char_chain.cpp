/*
 * Gives an empty chain for any two ranges and leaves the line candidates as they came.
 */
#include "tools/cgtest/char_chain.h"

namespace tevk {

CHAR_CHAIN align_chars(const PAGE_PAIR&, CharRange, CharRange) { return {}; }
CHAR_CHAIN align_chars_strict(const PAGE_PAIR&, CharRange, CharRange) { return {}; }
void rank_line_candidates(const PAGE_PAIR&, DIFF_SPAN&, SpanList&) {}

}  // namespace tevk
