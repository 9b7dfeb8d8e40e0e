#pragma once
// The searches that find the readings of a word.
#include <array>

#include "engine/model/words/word.h"
#include "engine/recog/search/piece_transitions.h"
#include "engine/recog/search/word_span.h"

namespace tevk {

enum WordSource {
  kViterbi1,
  kViterbi2,
  kDictionary1,
  kDictionary2,
  kTopChoice1,
  kTopChoice2,
  kTopAlpha,
  kAllCapitals,
  kWordSourceCount
};
/// The best readings of each search, null for those that it didn't find. They stand in the word's list.
using SC_WORD = std::array<WORD_CHOICE*, kWordSourceCount>;

/// Puts the readings of all searches into the word's list, in place of those that it had.
SC_WORD build_source_word_choices(WORD_ARC& word, POLY_REGN& region, PieceTransitions piece_transitions,
                                  WordLetters letters = WordLetters::all);
SC_WORD split_choices_by_source(const WORD_ARC& word);
/// Puts the readings that the word has back into the order in which the searches left them.
SC_WORD restore_source_order(WORD_ARC& word);

inline int dictionary_reading_count(const SC_WORD& readings) {
  return (readings[kDictionary1] != nullptr) + (readings[kDictionary2] != nullptr);
}

/// Which searches have a say in the scores of the readings; selects trees of the model.
int word_source_slot(const SC_WORD& readings);

}  // namespace tevk
