#pragma once
#include "engine/model/groups/char_result.h"
#include "engine/model/words/word.h"

namespace tevk {

/// The letters that a word may be read in.
enum class WordLetters : uint8_t {
  all,
  latin,
  other,  // besides Latin capitals, which stand in names and numerals
};

/// The groups of a region from one up to, not including, another, which are to be read as a word.
struct WordSpan {
  POLY_REGN& region;
  CHAR_GROUP* first = nullptr;
  CHAR_GROUP* end = nullptr;
  WordLetters letters = WordLetters::all;
};

inline WordSpan span_of(const WORD_ARC& word, POLY_REGN& region) {
  return {region, word.start->first_group, word.last->end_group};
}
inline WordSpan span_of(const CHAR_RESULT& result, POLY_REGN& region) {
  return {region, result.first_group, result.end_group};
}

}  // namespace tevk
