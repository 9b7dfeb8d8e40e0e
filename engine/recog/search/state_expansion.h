#pragma once
#include <vector>

#include "engine/recog/search/piece_transitions.h"
#include "engine/recog/search/search_queue.h"
#include "engine/recog/search/word_lattice.h"

namespace tevk {

/// A search in progress.
struct SEG_SEARCH {
  const WordLattice& lattice;
  StateQueue& queue;
  bool look_alikes_only = false;
  std::vector<PieceTransition> transitions;  // for guesses; those that the region's text calls for
  bool may_guess = false;
  int widest = 0;          // groups that were read without a guess
  bool is_logged = false;  // for a developer who looks at the word
};

/// Guesses of another search stand for nothing in particular.
inline bool is_searched(const CHOICE& choice) { return choice.source != CHOICE_SOURCE::WILDCARD; }

void put_state(const SEG_STATE& state, SEG_SEARCH& search);
/// Puts all states into the queue that are one step behind this one.
void expand_state(const SEG_STATE& state, SEG_SEARCH& search);

}  // namespace tevk
