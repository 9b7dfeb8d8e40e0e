#pragma once
#include <string_view>

#include "engine/model/words/word.h"

namespace tevk {

/// Notes what the reference has in the place of a result.
void add_reference_choice(CHAR_RESULT& result, std::u16string_view codes);

/// Gives the results of a reading that is like the text the reference's own choices, and rejects what was left out
/// between them and around the word.
void mark_reference(const WORD_CHOICE& reading, std::u16string_view text, WORD_ARC& word);

}  // namespace tevk
