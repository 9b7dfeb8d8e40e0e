#pragma once
// The searches that find the readings of a word.
#include <array>

#include "engine/model/words/word.h"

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

SC_WORD split_choices_by_source(const WORD_ARC& word);

}  // namespace tevk
