#pragma once
#include "engine/recog/words/word_sources.h"

namespace tevk {

/// Decides between 'I' and 'l' where both are the same bare stroke, by dictionaries, else by the letters around them;
/// and between 'O' and '0' where both are the same ring, by its width and the characters around it.
void rate_bare_strokes(const SC_WORD& readings);

}  // namespace tevk
