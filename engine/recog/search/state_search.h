#pragma once
// Readings of a word that a dictionary, or the rules for numbers, accept.
#include "engine/model/words/word.h"
#include "engine/recog/search/piece_transitions.h"
#include "engine/recog/search/word_lattice.h"

namespace tevk {

struct StateSearch {
  int font_id = 0;                 // for pieces that are recognised anew
  PieceTransitions transitions{};  // empty: every character is read by one of its choices
  bool alphabetic = false;         // any word of letters, not only those of the dictionaries
  bool look_alikes_only = false;   // beside a character's first reading, only those that look like it
};

/// Puts the words found into the list, the best first. Answers how many ways of reading there are.
int run_state_search(const WordLattice& lattice, const StateSearch& search, SLIST<WORD_CHOICE>& words);

}  // namespace tevk
