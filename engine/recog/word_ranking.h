#pragma once
// The readings of a word: found by several searches, scored by what the searches agree on, and kept in order.
#include <array>
#include <string_view>

#include "engine/model/words/word.h"

namespace tevk {

/// When a word is ranked; the scores differ.
enum class RatingMode { before_word_loop, in_word_loop, after_word_loop };

/// Finds and ranks the word's readings anew. Answers how many of them dictionaries accept; -1 when there is none at
/// all.
int rerank_word(WORD_ARC& word, POLY_REGN& region, RatingMode mode, std::string_view piece_transitions = {});

/// Sets the cost of a reading's characters.
void word_choice_cost(WORD_CHOICE& reading, const POLY_REGN& region);

/// The best readings of each search. They stand in the word's list.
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
using SC_WORD = std::array<WORD_CHOICE*, kWordSourceCount>;

SC_WORD split_choices_by_source(const WORD_ARC& word);
void rate_source_word_choices(const SC_WORD& readings, RatingMode mode, const WORD_ARC& word, const POLY_REGN& region);
/// Puts those first that score best.
void sort_word_choices(SLIST<WORD_CHOICE>& readings);

/// Which word follows a lone 'I' or '1'.
enum class FollowingWord { unknown, goes_with_i, other };
/// Decides between readings that differ only in 'I' and '1', and may put another one first.
void prefer_tall_letter_reading(SLIST<WORD_CHOICE>& readings, FollowingWord following);

/// Marks a word of the region's chosen path as junk, or not. `noise` is the largest of the page's regions.
void rate_word_entry_junk(POLY_REGN& region, int position, float noise);

}  // namespace tevk
