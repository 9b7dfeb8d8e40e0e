#pragma once
#include <string_view>

#include "tools/cgtest/words/word_counters.h"

namespace tevk {

/// Finds out why no reading of a word is the reference's text, and marks the results that spell it where there are any.
WordCounter explain_unread_word(const PAGE_PAIR& pages, const CharRange& reference, const CharRange& result,
                                std::u16string_view text);

}  // namespace tevk
