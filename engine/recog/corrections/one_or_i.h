#pragma once
// Lone strokes: 'I' or '1'?
#include "engine/model/words/word.h"

namespace tevk {

/// Which word follows a lone 'I' or '1'.
enum class FollowingWord { unknown, goes_with_i, other };
FollowingWord following_word(const WORD_CHOICE& reading);

/// Decides between readings that differ only in 'I' and '1', and may put another one first.
void prefer_tall_letter_reading(SLIST<WORD_CHOICE>& readings, FollowingWord following);

}  // namespace tevk
