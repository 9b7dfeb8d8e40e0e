#pragma once
// Brackets of a word that belong together.

#include "engine/recog/words/word_sources.h"

namespace tevk {

/// Reads an opening bracket and the one that closes it as one kind, by what speaks for both.
void match_brackets(WORD_CHOICE& reading);

/// Prefers a reading whose brackets are pairs to those that lack one and have no better characters.
void rate_brackets(const SC_WORD& readings);

}  // namespace tevk
