#pragma once
// Readings of a word that a dictionary, or the rules for numbers, accept.
#include <string_view>

#include "engine/model/words/word.h"
#include "engine/recog/search/word_lattice.h"

namespace tevk {

/// The usual ways to read pieces as more or fewer characters: "2>1" lets two pieces stand for one.
constexpr std::string_view kPieceTransitions = "1>0 1>1 1>2 2>1 3>1";

struct StateSearch {
  int font_id = 0;                 // for pieces that are recognised anew
  std::string_view transitions{};  // empty: every character is read by one of its choices
  bool alphabetic = false;         // any word of letters, not only those of the dictionaries
  bool look_alikes_only = false;   // beside a character's first reading, only those that look like it
};

struct SEG_SEARCH_RESULT {
  int solutions = 0;
  int widest = 0;  // groups that the longest readable part of the word covers
};
/// Puts the words found into the list, the best first.
SEG_SEARCH_RESULT run_state_search(const WordLattice& lattice, const StateSearch& search, SLIST<WORD_CHOICE>& words);

}  // namespace tevk
