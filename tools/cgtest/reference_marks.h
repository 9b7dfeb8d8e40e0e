#pragma once
#include <string_view>

#include "engine/model/words/word.h"

namespace tevk {

/// Gives the results of a reading that is like the text the reference's own choices, and rejects what was left out
/// between them and around the word.
void mark_reference(const WORD_CHOICE& reading, std::u16string_view text, WORD_ARC& word);

}  // namespace tevk
