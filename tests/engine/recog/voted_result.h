#pragma once
// Choices for tests, as classifiers give them.
#include <string_view>

#include "engine/model/groups/char_result.h"

namespace tevk {

struct Vote {
  CHOICE_SOURCE source;
  std::u16string_view codes;
  int rank = 0;
  int distance = 0;
};

inline CHOICE* add_vote(CHAR_RESULT& result, const Vote& vote) {
  CHOICE* choice = choice_new(choice_init_codes(vote.source, vote.distance, vote.codes));
  choice->R = static_cast<int8_t>(vote.rank);
  choice_list_insert(choice, result.choices);
  return choice;
}

/// Replaces the choices of a result. The first vote is the current choice.
inline void set_votes(CHAR_RESULT& result, std::initializer_list<Vote> votes) {
  result_clear_choices(result);
  for (const Vote& vote : votes) {
    CHOICE* choice = add_vote(result, vote);
    if (!result.current_choice) result.current_choice = choice;
  }
}

/// The texts of the scored choices, in order.
inline std::u16string scored_texts(const CHAR_RESULT& result) {
  std::u16string texts;
  for (const CHOICE* choice : result.choices) {
    if (choice->flags.has(ChoiceFlag::scored)) texts += choice_text(*choice) + u' ';
  }
  return texts;
}

}  // namespace tevk
