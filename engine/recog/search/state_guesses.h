#pragma once
// Guesses of a word search: pieces are read as the characters that the machine expects, whatever the classifiers say.
#include "engine/recog/search/state_expansion.h"

namespace tevk {

/// Puts a state into the queue for each way to read pieces from this one on. `siblings` were put there for the same
/// place.
void put_guesses(const SEG_STATE& state, const LatticePiece& piece, int siblings, SEG_SEARCH& search);
/// Puts the readings of a guess into the queue.
void expand_guess(const SEG_STATE& guess, SEG_SEARCH& search);

}  // namespace tevk
