#pragma once
#include "engine/recog/words/word_sources.h"

namespace tevk {

/// Decides between 'I' and 'l' where both are the same bare stroke: by dictionaries, else by the letters around them.
void rate_bare_strokes(const SC_WORD& readings);

}  // namespace tevk
