#pragma once
#include <vector>

#include "engine/model/words/word.h"

namespace tevk {

// Both take the right one of a word's readings, and counts by `WordCounter`.

/// Whether the widths that characters have in their fonts would choose better.
void check_widths(const WORD_ARC& word, const WORD_CHOICE& right, std::vector<int>& counts);
/// Finds out why the first reading won.
void compare_readings(const WORD_ARC& word, const WORD_CHOICE& right, std::vector<int>& counts);

}  // namespace tevk
