/*
 * Turns the costs of characters into the score of a word, where higher is better. The score is a
 * sum of the characters' mean cost and a second part that is set elsewhere, so it has to be summed
 * again whenever either changes.
 */
#include "engine/recog/words/word_costs.h"

#include <algorithm>

#include "engine/model/words/word.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/recog_context.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD word_cost_by_groups{1};

bool is_space(const WORD_ENTRY& entry) {
  const char16_t code = entry.choice->codes[0];
  return code == kSpaceChoice || code == kNoSpaceChoice;
}

int mean_cost(const WORD_CHOICE& reading) {
  int64_t sum = 0;
  int64_t weights = 0;
  for (const WORD_ENTRY& entry : reading.entries) {
    // By groups, costs of -100 on one group and -400 on two give -900 / 3 = -300; the plain mean
    // is -250. The plain mean still adds what a space costs, without counting it.
    if (!word_cost_by_groups) {
      sum += choice_word_cost(*entry.choice, *entry.result);
      weights += !is_space(entry) && entry.choice->codes[0] != kEmptyCode;
    } else if (!is_space(entry)) {
      sum += int64_t{entry.result->group_count} * choice_word_cost(*entry.choice, *entry.result);
      weights += entry.result->group_count;
    }
  }
  return static_cast<int>(sum / std::max<int64_t>(weights, 1));
}

int best_cost(const CHAR_RESULT& result) {
  // Results without choices go last.
  return result.choices.empty() ? INT32_MIN : choice_word_cost(*result.choices.front(), result);
}

}  // namespace

void word_choice_cost(WORD_CHOICE& reading) {
  reading.cls = recog_context().model_loaded ? mean_cost(reading) : 0;
  word_choice_total(reading);
}

int word_choice_total(WORD_CHOICE& reading) { return reading.score = reading.cls + reading.pri; }

void sort_word_cell_results(const WORD_ARC& word, POLY_REGN& region) {
  for (CHAR_GROUP* group : word_groups(word, region)) {
    if (group->starting_results.size() < 2) continue;
    group->starting_results.sort([](const CHAR_RESULT* a, const CHAR_RESULT* b) {
      const int cost_a = best_cost(*a);
      const int cost_b = best_cost(*b);
      return cost_b < cost_a ? -1 : cost_b > cost_a;
    });
  }
}

}  // namespace tevk
