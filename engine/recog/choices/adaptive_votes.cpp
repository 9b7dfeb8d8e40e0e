/*
 * Renews the choices that come from the adaptive sources AMM and STPM, and notes on a result which
 * AMM choice is nearest. Old choices are dropped, the classifiers are asked again, and
 * score_result_choices then sets the flags of the result and its groups. The functions for whole
 * words do their work result by result and prune once at the end.
 */
#include "engine/recog/choices/adaptive_votes.h"

#include <vector>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word_letters.h"
#include "engine/recog/choices/choice_combination.h"
#include "engine/recog/choices/choice_selectors.h"
#include "engine/recog/classifier_set.h"
#include "engine/slots/slot_run.h"
#include "host/base/list_moves.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

using enum CHOICE_SOURCE;

INT_THRESHOLD amm_score_all{0};  // the adaptive matcher scores all choices, too

bool is_adaptive(const CHOICE& choice) { return choice.source == AMM || choice.source == STPM; }

template <class IsGone>
void drop_choices(CHAR_RESULT& result, IsGone is_gone) {
  take_matching(result.choices, is_gone, [&result](CHOICE* choice) {
    // The result must let go of the choice before it is freed, as its adaptive_choice may point to
    // it.
    result_forget_choice(result, choice);
    choice_free(choice);
  });
}

void ask_adaptive_slots(CHAR_RESULT& result, int font_id, POLY_REGN& region) {
  // For such a result neither source is asked, so the list may stay empty.
  if (is_refused_as_wide(result)) return;
  const SlotRun run = classifier_set_run(result, font_id, region);
  for (CHOICE_SOURCE source : {STPM, AMM}) classifier_set_ask(source, run);
}

/// Asks the classifiers how well the choices of the others suit the result. While they answer, choices move in the
/// list.
void ask_for_scores(CHAR_RESULT& result, POLY_REGN& region) {
  std::vector<CHOICE> expected;
  for (const CHOICE* choice : result.choices) {
    const bool is_repeated = choice->flags.has(ChoiceFlag::duplicate) || choice->flags.has(ChoiceFlag::scored);
    // Copies are taken because the list changes during the calls. Repeated choices and those that
    // begin with a reject or join code are not asked about.
    if (!is_repeated && choice->codes[0] != kRejectCode && choice->codes[0] != kJoinCode) expected.push_back(*choice);
  }
  SlotRun run = classifier_set_run(result, 0, region);
  for (CHOICE& choice : expected) {
    run.expected = &choice;
    if (amm_score_all) classifier_set_ask(AMM, run);
    if (choice.CSA == kNoScore) classifier_set_ask(CSEL, run);
    for (CHOICE* same : result.choices) {
      // The scores in the copy go back to each choice of the same source that equals it, repeated
      // ones included.
      if (same->source != choice.source || !choice_equal(*same, choice)) continue;
      same->CSA = choice.CSA;
      same->AMA = choice.AMA;
    }
  }
}

}  // namespace

void score_result_choices(CHAR_RESULT& result, POLY_REGN& region, bool scores_all) {
  if (scores_all) ask_for_scores(result, region);
  const CHOICE* nearest = nullptr;
  for (CHOICE* choice : result.choices) {
    // Of equal distances the first stays: with 12, 9 and 9, the second choice is the nearest.
    if (choice->source != AMM || (nearest && choice->D >= nearest->D)) continue;
    nearest = result.adaptive_choice = choice;
  }
  if (!nearest) result.adaptive_choice = nullptr;
  // From kUntaught on, adaptive_choice is set but the flags stay as they were.
  if (!nearest || nearest->D >= kUntaught) return;

  const bool is_decisive = amm_is_decisive(result);
  // never_held is written either way, while recombine is only set here and not cleared.
  result.flags.set(ResultFlag::never_held, !is_decisive);
  if (!is_decisive) return;
  result.flags.set(ResultFlag::recombine);
  for (CHAR_GROUP* group : result_groups(result, region.groups)) group->flags.set(GroupFlag::held);
}

void reclassify_adaptive_slots(CHAR_RESULT& result, int font_id, POLY_REGN& region) {
  drop_choices(result,
               [](const CHOICE& choice) { return is_adaptive(choice) || choice.flags.has(ChoiceFlag::scored); });
  // Marks made while the dropped choices were in the list may no longer hold.
  choice_list_mark_duplicates(result.choices);
  ask_adaptive_slots(result, font_id, region);
  // The reject choice keeps the list from staying empty. Its source is CSEL, so it can't become
  // the adaptive choice.
  if (result.choices.empty()) {
    choice_list_insert(choice_new(choice_init_single(CSEL, kRefusedDistance, kRejectCode)), result.choices);
  }
  score_result_choices(result, region);
}

void refresh_word_adaptive_votes(WORD_ARC& word, POLY_REGN& region) {
  const int font_id = static_cast<int>(word.start->font);
  for_word_results(word, region, [&](CHAR_RESULT& result) {
    // Results set by hand, or already decided by AMM, keep the choices they have.
    if (result.flags.has(ResultFlag::set_by_hand) || amm_is_decisive(result)) return;
    drop_choices(result, is_adaptive);
    ask_adaptive_slots(result, font_id, region);
    score_result_choices(result, region);
  });
  prune_line_words(word, region);
}

void rescore_word_results(WORD_ARC& word, POLY_REGN& region) {
  // No adaptive choices are dropped here; the present ones are gone through again.
  for_word_results(word, region, [&](CHAR_RESULT& result) { score_result_choices(result, region); });
  prune_line_words(word, region);
}

}  // namespace tevk
