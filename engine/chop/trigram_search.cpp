/*
 * Answers 0 for each word span and adds no choice.
 */
#include "engine/chop/word_paths.h"

namespace tevk {

int trigram_word_search(const WordSpan&, const TrigramSearch&, SLIST<WORD_CHOICE>&) { return 0; }

}  // namespace tevk
