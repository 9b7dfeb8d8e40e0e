#pragma once
// Finds out which characters of two stretches of text belong together.
#include "tools/cgtest/links/diff_span.h"

namespace tevk {

constexpr int kEqualCharacter = 10;

/// Links of characters in the order of both texts.
struct CHAR_CHAIN {
  int score = 0;  // `kEqualCharacter` for each character when the texts are equal
  std::vector<DIFF_LINK> links;
};
/// Takes letters that are often mistaken for each other as alike, and leaves characters out.
CHAR_CHAIN align_chars(const PAGE_PAIR& pages, CharRange reference, CharRange result);
/// Only equal characters, without gaps; a "~" of the reference may be left out.
CHAR_CHAIN align_chars_strict(const PAGE_PAIR& pages, CharRange reference, CharRange result);

/// Links the reference line to the unmatched result lines that are like it, the best first.
void rank_line_candidates(const PAGE_PAIR& pages, DIFF_SPAN& reference_line, SpanList& result_lines);

}  // namespace tevk
