#pragma once
#include "engine/recog/words/word_done.h"

namespace tevk {

/// One turn at a word: improves its reading until it is good enough, or stops getting better. `first_phase` tells that
/// the last turn found nothing to repair.
void Recognize_word(WORD_ARC& word, POLY_REGN& region, bool first_phase);

}  // namespace tevk
