#pragma once
#include "engine/model/words/word.h"

namespace tevk {

/// A group of a word that is no space, with its single-group result.
struct WordLetter {
  CHAR_GROUP& group;
  CHAR_RESULT& result;

  /// The first code of the first choice; 0 without one.
  char16_t code() const { return result.choices.empty() ? kEmptyCode : result.choices.front()->codes[0]; }
};

template <class Visit>
void for_letters(const WORD_ARC& word, const POLY_REGN& region, Visit visit) {
  for (CHAR_GROUP* group : word_groups(word, region)) {
    if (group->space_kind != BreakKind::none) continue;
    if (CHAR_RESULT* result = result_list_find_single(group->starting_results)) visit(WordLetter{*group, *result});
  }
}

/// Calls `visit` for every result that starts in the word, however many groups it spans.
template <class Visit>
void for_word_results(const WORD_ARC& word, const POLY_REGN& region, Visit visit) {
  for (CHAR_GROUP* group : word_groups(word, region)) {
    if (group->space_kind != BreakKind::none) continue;
    for (CHAR_RESULT* result : group->starting_results) visit(*result);
  }
}

}  // namespace tevk
