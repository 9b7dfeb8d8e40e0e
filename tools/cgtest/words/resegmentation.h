#pragma once
// Looks for a word of the reference in the image where the characters that were read don't spell it. Groups may be cut
// and joined for it; then the word's readings are made anew.
#include <string_view>

#include "engine/recog/words/string_spelling.h"
#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// The groups that a part of a word was read from.
WordSpan groups_of(const TEST_PAGE& page, const CharRange& part);

/// Looks for results that spell the text, also by leaving specks out, and puts the word in the place of what was read.
SpellingGrade nr_string_match(TEST_PAGE& page, const CharRange& word, std::u16string_view text);

/// Cuts those parts of the word anew in which it differs from the reference; whether all could be read so.
bool force_segmentation(const PAGE_PAIR& pages, const CharRange& reference, const CharRange& result);

}  // namespace tevk
