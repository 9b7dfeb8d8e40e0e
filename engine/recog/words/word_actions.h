#pragma once
// What the word loop can do with a word that isn't read well yet. The actions answer how much they changed: 0 for
// nothing, below 0 when they declared the word done.
#include "engine/model/words/word.h"

namespace tevk {

enum WordAction : uint8_t { kNoAction, kImproveTop, kRerank, kVerify, kTryWildcards, kDeclareDone };
enum WordPhase : uint8_t { kUnjudged, kNothingToRepair, kRepairing, kGivenUp };

constexpr int kLastLevel = 5;  // failed actions after which a word is given up

inline bool has_dictionary_reading_on_top(const WORD_ARC& word) {
  const WORD_CHOICE* top = word.words.front();
  return top && top->kind <= WordKind::system_dictionary;
}

/// Repairs the characters of the top reading.
int watch_improve_topchoice(WORD_ARC& word, POLY_REGN& region);
/// Looks whether the image bears out what was only guessed, and ranks the readings by that.
int watch_rerank_word(WORD_ARC& word, POLY_REGN& region);
/// Looks at the characters of a reading that a dictionary accepts.
int watch_verify_unique(WORD_ARC& word, POLY_REGN& region, int dictionary_count);
/// Lets a dictionary fill in characters that are beyond reading.
int watch_try_wildcards(WORD_ARC& word, POLY_REGN& region);

/// Searches for what the top reading may be misread for, and ranks the readings with that.
int rerank_with_ambiguities(WORD_ARC& word, POLY_REGN& region);

}  // namespace tevk
