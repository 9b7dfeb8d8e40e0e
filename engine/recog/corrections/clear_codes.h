#pragma once
#include "engine/recog/words/word_sources.h"

namespace tevk {

/// Puts short codes that are clearly read, such as "FYE", before the words and numbers that are like them.
void rate_clear_codes(const SC_WORD& readings);

}  // namespace tevk
