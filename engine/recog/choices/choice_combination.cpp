/*
 * Turns the classifiers' raw opinions on a result into scored choices, costed by how the
 * classifiers stand to each reading. Scored choices stand at the front of the result's list with
 * the raw ones behind, and the loops rely on that. Results that aren't held get RCOMB choices,
 * which are thrown away and made anew; held ones get RCOMBA choices, which are costed again in
 * place and added to. Results are then scored among their neighbours, and a fingerprint kept in
 * each lets prune_line_words pass over those that haven't changed.
 */
#include "engine/recog/choices/choice_combination.h"

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/debug/channel.h"
#include "engine/model/groups/choice.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word_letters.h"
#include "engine/recog/choices/agreement.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/choices/choice_selectors.h"
#include "engine/recog/choices/confusable_choices.h"
#include "engine/recog/choices/context_costs.h"
#include "engine/recog/choices/context_keys.h"
#include "engine/recog/choices/result_fingerprint.h"
#include "engine/recog/choices/vote_refresh.h"
#include "engine/recog/classification.h"
#include "engine/run/run_state.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

/// 2: choices that may not stay beside the first one of their source are left out.
INT_THRESHOLD combine_vote_flags{2};
/// Gives results that overlap their neighbours a choice for "no character" as well.
INT_THRESHOLD combine_null_choice{0};
INT_THRESHOLD combine_null_limit{-3748};

/// A result whose choices are combined.
struct Combination {
  // Refers to the caller's objects, so a Combination may live no longer than the call that builds
  // it.
  CHAR_RESULT& result;
  int mode;
  POLY_REGN& region;
  WidthCosts& widths;
};

// Scored choices of other sources don't count, so remove_combined leaves them in place.
bool is_combined(const CHOICE* choice) {
  return is_scored(choice) && (choice->source == CHOICE_SOURCE::RCOMB || choice->source == CHOICE_SOURCE::RCOMBA);
}

void refresh_votes(CHAR_RESULT& result) {
  // Tested as a bit: 2 and 3 switch it on, 0 and 1 off.
  if (combine_vote_flags & 2) refresh_source_votes(result);
}

void remove_combined(CHAR_RESULT& result) {
  SLIST_ITERATOR<CHOICE> place(result.choices);
  for (CHOICE* choice = place.begin(); is_scored(choice);) {
    if (!is_combined(choice)) {
      choice = place.next();
      continue;
    }
    // The result has to let go of the choice before it is freed. After the removal the iterator
    // already stands on the following choice, so it isn't moved on.
    place.remove();
    result_forget_choice(result, choice);
    choice_free(choice);
    choice = *place;
  }
}

/// The same reading by a classifier that stands by it; the choice itself when there is none.
const CHOICE* accepted_twin(const CHOICE* choice, const SLIST<CHOICE>& choices) {
  // Starts with the choice itself and looks only behind it, as add_missing walks from the front.
  // If CSEL's 'a' is rejected but FWX's 'a' further on isn't, FWX's is copied and the reading gets
  // a real cost.
  for (const CHOICE* later = choice; later; later = choices.next_of(later)) {
    if (later->source != CHOICE_SOURCE::GTRUTH && !later->flags.has(ChoiceFlag::rejected) &&
        choice_equal(*later, *choice)) {
      return later;
    }
  }
  return choice;
}

/// The number that the adaptive matcher gave a reading, 0 for none.
int adaptive_class(const AGREEMENT& agreement) { return agreement.amm_choice ? agreement.amm_choice->t : 0; }

// A rejected reading gets kNoCost without a look at the trees, or no choice at all when
// combine_keep_demoted is above 2. The adaptive matcher's number is passed on only for RCOMBA.
void add_scored(const CHOICE& reading, CHOICE_SOURCE source, const Combination& work) {
  const auto& [result, mode, region, widths] = work;
  const bool rejected = reading.flags.has(ChoiceFlag::rejected);
  if (rejected && combine_keep_demoted > 2) return;
  const AGREEMENT agreement = classifier_agreement(reading, result);
  const int cost = rejected ? kNoCost : check_char_sources(result, reading, agreement, mode, region);
  const int t = source == CHOICE_SOURCE::RCOMBA && !rejected ? adaptive_class(agreement) : 0;
  CHOICE* choice = choice_new(choice_init_copy_score(reading, source, cost, t));
  widths.tell(*choice);
  choice_list_insert(choice, result.choices);
}

// Also finds what add_missing inserted a moment ago, so two classifiers with the same reading
// don't yield two scored choices.
bool has_scored(const CHOICE& reading, CHOICE_SOURCE source, const SLIST<CHOICE>& choices) {
  for (const CHOICE* choice = choices.front(); is_scored(choice); choice = choices.next_of(choice)) {
    if (choice->source == source && choice_equal(*choice, reading)) return true;
  }
  return false;
}

/// Adds a scored choice for each reading that has none of this source.
void add_missing(CHOICE_SOURCE source, const Combination& work) {
  const SLIST<CHOICE>& choices = work.result.choices;
  // New choices go in among the scored ones, ahead of this place in the list, so the walk over the
  // raw ones isn't disturbed.
  for (const CHOICE* choice = first_raw_choice(choices); choice; choice = choices.next_of(choice)) {
    if (choice->flags.has(ChoiceFlag::duplicate) || choice->source == CHOICE_SOURCE::GTRUTH) continue;
    if (!has_scored(*choice, source, choices)) add_scored(*accepted_twin(choice, choices), source, work);
  }
}

void add_null_choice(CHOICE_SOURCE source, const Combination& work) {
  // Only the sign of the limit counts here: zero or more switches the choice off.
  if (!combine_null_choice || combine_null_limit >= 0) return;
  if (result_neighbour_overlap(work.result, work.region.groups) == 0) return;
  choice_list_insert(choice_new(choice_init_from_score(kEmptyCode, source, 0)), work.result.choices);
}

/// Scores the choices of a held result anew and adds those that it lacks: some may have been made without classifiers.
void recombine_held_cell(const Combination& work) {
  const auto& [result, mode, region, widths] = work;
  const CHOICE* first = result.choices.front();
  // A leading RCOMBA choice shows that the held result was combined before. Without the recombine
  // flag nothing more is done, not even a refresh of the votes, so whoever wants new costs must
  // set the flag first.
  if (!result.flags.has(ResultFlag::recombine) && first && first->source == CHOICE_SOURCE::RCOMBA) return;
  refresh_votes(result);
  result.flags.clear(ResultFlag::recombine);
  bool has_null_choice = false;
  for (CHOICE* choice : result.choices) {
    if (!is_scored(choice)) break;
    // The choice for no character keeps its score, as it isn't looked up by votes; only its source
    // changes.
    if (combine_null_choice && choice_code_at(*choice, 0) == kEmptyCode) {
      choice->source = CHOICE_SOURCE::RCOMBA;
      has_null_choice = true;
    } else {
      // A result that has only now become held may still bring RCOMB choices. They are taken over
      // under the new source, or add_missing would add the same readings again.
      if (choice->source == CHOICE_SOURCE::RCOMB) choice->source = CHOICE_SOURCE::RCOMBA;
      if (choice->source == CHOICE_SOURCE::RCOMBA) {
        const AGREEMENT agreement = classifier_agreement(*choice, result);
        choice->CLP = stored_cost(check_char_sources(result, *choice, agreement, mode, region));
        choice->t = static_cast<int16_t>(adaptive_class(agreement));
      }
    }
    widths.tell(*choice);
  }
  add_missing(CHOICE_SOURCE::RCOMBA, work);
  if (!has_null_choice) add_null_choice(CHOICE_SOURCE::RCOMBA, work);
  // Costs were overwritten in place above, so the order of the scored choices has to be restored.
  choice_list_reorder_scored(result.choices);
}

/// Notes that the result's scores follow from what it holds now.
void settle(CHAR_RESULT& result, const POLY_REGN& region, uint64_t scoring) {
  result.settled = result_fingerprint(result, region, scoring);
}

int font_of(const WORD_ARC& word) { return static_cast<int>(word.start->font); }

}  // namespace

void combine_result_choices(CHAR_RESULT& result, int font_id, int mode, POLY_REGN& region) {
  WidthCosts widths(result, font_id, region);
  const Combination work{result, mode, region, widths};
  // Held results must leave before remove_combined: they may have readings that no classifier
  // gave, which couldn't be made again from the raw choices.
  if (result_update_held(result, region.groups)) return recombine_held_cell(work);
  refresh_votes(result);
  // Old choices have to go first, or add_missing would take their readings as done and leave the
  // old costs.
  remove_combined(result);
  add_missing(CHOICE_SOURCE::RCOMB, work);
  add_null_choice(CHOICE_SOURCE::RCOMB, work);
}

void recognize_piece(CHAR_RESULT& result, int font_id, POLY_REGN& region, const WORD_ARC* word) {
  classify_piece_with_set(result, font_id, region);
  // Has to come before the combination, which scores only readings that are already in the list.
  add_confusable_alternatives(result, font_id, region);
  combine_result_choices(result, font_id, result_kind_class(result, region.groups), region);
  resolve_confusable_choices(result, word, font_id, region);
  score_result(result, region);
  // Taken last, so that the fingerprint is of the finished result. Without a word there is nothing
  // to take the scoring fingerprint from, and `settled` stays as it was.
  if (word) settle(result, region, scoring_fingerprint(*word, region));
}

void reclassify_result_unwatched(CHAR_RESULT& result, POLY_REGN& region) {
  struct Unwatched {
    // Puts the watched box back on leaving the function, by an exception too; the exchange below
    // keeps it empty until then.
    ~Unwatched() { debug_focus_box = focus; }
    const I2BOX focus = std::exchange(debug_focus_box, {});
  } unwatched;
  // Begins without old choices, and goes on with font 0 and no word. The result is neither scored
  // nor settled here.
  result_clear_choices(result);
  result.flags.clear(ResultFlag::asked);
  classify_piece_with_set(result, 0, region);
  combine_result_choices(result, 0, result_kind_class(result, region.groups), region);
  resolve_confusable_choices(result, nullptr, 0, region);
}

int combined_cost_by_group(const CHOICE& choice, const CHAR_RESULT& result, const POLY_REGN& region) {
  // Gives 0 for a pitch cell and 1 otherwise, but reading_kind_class sets the lowest bit, so both
  // are judged by tree 1, whose key leaves out the adaptive matcher.
  return check_char_sources(result, choice, !result.first_group->flags.has(GroupFlag::pitch_cell), region);
}

CHOICE* add_combined_choice(const CHOICE& choice, CHAR_RESULT& result, POLY_REGN& region) {
  const AGREEMENT agreement = classifier_agreement(choice, result);
  const int cost = check_char_sources(result, choice, agreement, result_kind_class(result, region.groups), region);
  // Goes by the held flag as it stands, without asking result_update_held again.
  const CHOICE_SOURCE source = result.flags.has(ResultFlag::held) ? CHOICE_SOURCE::RCOMBA : CHOICE_SOURCE::RCOMB;
  CHOICE* scored = choice_new(choice_init_copy_score(choice, source, cost, adaptive_class(agreement)));
  choice_list_insert(scored, result.choices);
  // The list keeps the choice, so the pointer is good only until the choice is removed, as
  // remove_combined does with the next combination.
  return scored;
}

void prune_line_words(WORD_ARC& word, POLY_REGN& region) {
  end_if_cancelled();
  const int font_id = font_of(word);
  const uint64_t scoring = scoring_fingerprint(word, region);
  std::vector<CHAR_RESULT*> changed;
  for_word_results(word, region, [&](CHAR_RESULT& result) {
    const int mode = result_kind_class(result, region.groups);
    // What the scores follow from is as it was at the last settle, so the result is skipped and a
    // pending wish to recombine is dropped with it.
    if (result.settled == result_fingerprint(result, region, scoring)) {
      result.flags.clear(ResultFlag::recombine);
      return;
    }
    changed.push_back(&result);
    WidthCosts widths(result, font_id, region);
    if (result.flags.has(ResultFlag::held)) recombine_held_cell({result, mode, region, widths});
    resolve_confusable_choices(result, &word, font_id, region);
  });
  // Scoring waits until the changed results have their final choices, since a result is scored
  // among its neighbours.
  for (CHAR_RESULT* result : changed) {
    score_result(*result, region);
    settle(*result, region, scoring);
  }
}

void recombine_choices(std::span<CHAR_RESULT* const> results, int font_id, POLY_REGN& region) {
  for (CHAR_RESULT* result : results) {
    // Without the flag a held result that was combined before would return early with its old
    // costs.
    result->flags.set(ResultFlag::recombine);
    combine_result_choices(*result, font_id, result_kind_class(*result, region.groups), region);
  }
  for (CHAR_RESULT* result : results) score_result(*result, region);
}

}  // namespace tevk
