/*
 * Sorts results by the word cost of their first choices; one without choices takes `kNoCost`, so
 * the front of an empty list isn't read.
 */
#include "engine/recog/choices/result_order.h"

#include "engine/model/groups/char_result.h"
#include "engine/recog/choices/choice_costs.h"

namespace tevk {

void sort_group_results(SLIST<CHAR_RESULT>& results) {
  auto cost = [](const CHAR_RESULT& result) {
    return result.choices.empty() ? kNoCost : choice_word_cost(*result.choices.front(), result);
  };
  results.sort([&](const CHAR_RESULT* a, const CHAR_RESULT* b) { return cost(*b) - cost(*a); });
}

}  // namespace tevk
