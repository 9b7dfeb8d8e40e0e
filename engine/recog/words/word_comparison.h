#pragma once
// How the readings of a word differ from each other.
#include <string_view>

#include "engine/recog/words/word_sources.h"

namespace tevk {

/// Marks readings of searches that have no say, and those with the text of an earlier slot.
void mark_word_source_duplicates(const SC_WORD& readings);
/// Puts those first whose characters and words score best together.
void sort_word_choices_by_total(SLIST<WORD_CHOICE>& readings);

/// What sets a reading apart from the best other one that isn't marked, at the first place where they differ.
enum class WordDifference : uint8_t {
  none,
  cut,        // one character in place of another
  near_cuts,  // up to two characters in place of others
  far_cuts,   // more of them
  zero,       // from here on: what the reading has there
  one,
  other_digit,
  capital_i,
  capital_s,
  small_i,
  small_l,
  small_m,
  letters_rn,
  other,
};
WordDifference word_difference_class(const WORD_CHOICE& reading, const SC_WORD& readings);
/// At how many places two readings part.
int word_divergence_count(const WORD_CHOICE& a, const WORD_CHOICE& b);
/// Scores each reading by how little it differs from the others.
void rate_words_by_divergence(const SLIST<WORD_CHOICE>& readings);

enum class WordCase : uint8_t { has_digits, capitals, capitalised, small, mixed, no_letters };
WordCase word_case_class(std::u16string_view text);

/// How far the adaptive matcher is from the entries `from` up to `to`, by the groups that they take.
int word_ama_sum(const WORD_CHOICE& reading, int from, int to);

}  // namespace tevk
