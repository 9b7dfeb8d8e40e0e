#pragma once
#include <array>
#include <vector>

#include "engine/recog/search/piece_transitions.h"
#include "engine/recog/search/search_queue.h"
#include "engine/recog/search/word_lattice.h"

namespace tevk {

constexpr int kMaxGroups = 50;

/// What reading on from each place of a word costs at least; `kNoWay` where choices lead nowhere.
using RestCosts = std::array<int, kMaxGroups>;
constexpr int kNoWay = 1 << 20;
RestCosts least_rest_costs(const WordLattice& lattice);

/// A search in progress. States cost what the cheapest way through them to the end of the word does, beyond the
/// cheapest of all: so the search heads for the end, and reads no choices that lead nowhere.
struct SEG_SEARCH {
  const WordLattice& lattice;
  StateQueue& queue;
  RestCosts rest_costs{};  // all 0 where guesses may lead on
  bool look_alikes_only = false;
  std::vector<PieceTransition> transitions;  // for guesses; those that the region's text calls for
  bool may_guess = false;
  bool is_logged = false;  // for a developer who looks at the word
};

/// Guesses of another search stand for nothing in particular.
inline bool is_searched(const CHOICE& choice) { return choice.source != CHOICE_SOURCE::WILDCARD; }

void put_state(const SEG_STATE& state, SEG_SEARCH& search);
/// Puts all states into the queue that are one step behind this one.
void expand_state(const SEG_STATE& state, SEG_SEARCH& search);

}  // namespace tevk
