#pragma once
#include "engine/model/words/word.h"
#include "host/page/letter.h"

namespace tevk {

/// What the letters of a word share.
struct LetteredWord {
  const WORD_ARC& arc;
  int italic_vote = 0;  // as `word_italic_vote` tells it
};

/// The host's letter for a character: its place and size, the first code of its choice, and how its font looks. Zone,
/// dictionary and what follows the letter are up to the caller.
LETTER make_letter_record(const WORD_ENTRY& character, const LetteredWord& word);

}  // namespace tevk
