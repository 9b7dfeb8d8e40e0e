/*
 * Runs one classifier on a result and merges its answers into the result's choices. New choices
 * are asked for, corrected by the text line and put in order; then the slot's earlier choices join
 * them, and all get ranks and move to the shared list. Choices are moved as records and not
 * copied, so each is in one list at a time and is freed only after the result has forgotten it. A
 * run with an expected choice scores that one instead of classifying freely.
 */
#include "engine/slots/slot_run.h"

#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/groups/line_fit.h"
#include "engine/model/page_records.h"
#include "engine/slots/classifier_slot.h"
#include "engine/slots/position_fixes.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

INT_THRESHOLD resolve_tall_letters{1};

// A result wider or higher than this is rejected without asking the classifier, unless an expected
// choice is to be scored.
constexpr int kLargestCharacter = 1200;  // pixels

/// The outlines of a result that stands for itself or for one group.
const ISLIST<POLY_STEP>* own_outlines(const CHAR_RESULT& result) {
  if (result.traced_group) return &result.traced_group->outlines;
  return result.group_count == 1 ? &result.first_group->outlines : nullptr;
}

void run_on_outlines(const ClassifierPlugin& plugin, const SlotRun& run, SLIST<CHOICE>& found) {
  const CHAR_RESULT& result = *run.result;
  // Stands outside the branch because `input` still points at it during the call.
  ISLIST<POLY_STEP> gathered;
  const ISLIST<POLY_STEP>* outlines = own_outlines(result);
  if (!outlines) {
    for (const CHAR_GROUP* group : result_groups(result, *run.groups)) {
      for (POLY_STEP* outline : group->outlines) gathered.append_at_end(outline);
    }
    outlines = &gathered;
  }
  const ClassifierInput input{*run.result, *run.groups, run.font_id, nullptr, outlines};
  run.expected ? plugin.score_code_outlines(input, *run.expected, found) : plugin.classify_outlines(input, found);
}

void run_on_image(const ClassifierPlugin& plugin, const SlotRun& run, SLIST<CHOICE>& found) {
  // The image is made only when a classifier reads images, and stays in the run for whoever uses
  // the same run again.
  if (run.image.is_empty()) run.image = page_records().cell_images.image_of(*run.result, *run.groups);
  const ClassifierInput input{*run.result, *run.groups,    run.font_id, &run.image, own_outlines(*run.result),
                              run.choices, run.image.notes};
  run.expected ? plugin.score_code(input, *run.expected, found) : plugin.classify(input, found);
}

SLIST<CHOICE> ask(const CLASSIFIER_SLOT& slot, const SlotRun& run) {
  const ClassifierPlugin& plugin = slot.plugin;
  slot.tell_flags(run.result->box);
  SLIST<CHOICE> found;
  // Outlines go before images. A plugin that has neither function for this kind of run leaves the
  // list empty.
  if (run.expected ? plugin.score_code_outlines != nullptr : plugin.classify_outlines != nullptr) {
    run_on_outlines(plugin, run, found);
  } else if (run.expected ? plugin.score_code != nullptr : plugin.classify != nullptr) {
    run_on_image(plugin, run, found);
  }
  return found;
}

/// A source's choices in the order that they are ranked in.
void insert_in_order(CHOICE* choice, SLIST<CHOICE>& list) {
  const bool misfits_rank_lower = choice->source == CHOICE_SOURCE::CSEL || choice->source == CHOICE_SOURCE::FWX;
  misfits_rank_lower ? choice_list_insert_by_fit(choice, list) : choice_list_insert(choice, list);
}

/// Letters that look alike in two scripts are taken for the page's own ones until the word is read in both.
void write_in_page_script(const SLIST<CHOICE>& choices) {
  if (!special_language_enabled()) return;
  for (CHOICE* choice : choices) {
    if (choice->code_count == 1 && choice->codes[0] != kRejectCode)
      choice_set_code(*choice, ChrPageModify2Language(choice->codes[0], special_language_code()));
  }
}

/// Lets the line that the result stands on have a say.
SLIST<CHOICE> fit_to_line(SLIST<CHOICE>& found, CHOICE_SOURCE source, const SlotRun& run) {
  SLIST<CHOICE> fitted;
  fix_choices_by_position(found, source, *run.result, *run.groups);
  write_in_page_script(found);
  write_in_page_script(*run.choices);  // a Latin word may have been read here before
  // The fixes may have changed codes and distances, so the old order no longer holds: each choice
  // is taken out, marked by its final code and placed anew.
  while (CHOICE* choice = found.pop_front()) {
    choice_mark_misfit(*choice, *run.result);
    insert_in_order(choice, fitted);
  }
  return fitted;
}

void drop(CHOICE* choice, CHAR_RESULT& result) {
  // The result has to let go of the choice first, or it could keep a pointer to a freed record.
  result_forget_choice(result, choice);
  choice_free(choice);
}

CHOICE* find_equal(const SLIST<CHOICE>& list, const CHOICE& choice) {
  for (CHOICE* other : list) {
    if (other->source == choice.source && choice_equal(*other, choice)) return other;
  }
  return nullptr;
}

/// Puts what the slot proposed earlier among its new choices. A choice that it proposes again stays the same record,
/// for others may point at it.
void take_back_earlier(SLIST<CHOICE>& found, CHOICE_SOURCE source, const SlotRun& run) {
  SLIST_ITERATOR<CHOICE> at(*run.choices);
  at.begin();
  while (CHOICE* earlier = *at) {
    // Choices of other sources and those already scored stay where they are.
    if (earlier->source != source || earlier->flags.has(ChoiceFlag::scored)) {
      at.next();
      continue;
    }
    // Removal brings the iterator to the following choice, so only the branch above steps on.
    at.remove();
    // A mark left from an earlier run would make rank_among_others free this record.
    earlier->flags.clear(ChoiceFlag::duplicate);
    if (CHOICE* again = find_equal(found, *earlier)) {
      earlier->D = again->D;
      earlier->t = again->t;
      earlier->flags.set(ChoiceFlag::misfit, again->flags.has(ChoiceFlag::misfit));
      // The earlier record goes in beside its equal before that one is removed, which keeps the
      // place in the order without a new search.
      SLIST_ITERATOR<CHOICE>(found, again).insert(earlier);
      found.remove(again);
      drop(again, *run.result);
    } else if (run.expected) {
      // When scoring, not being found again says nothing against a choice: it keeps its distance
      // and only its rank is given anew.
      earlier->R = kNoScore;
      insert_in_order(earlier, found);
    } else {
      // In a free run the classifier no longer proposes it. It stays for the sake of those that
      // point at it, but last and at the refused distance.
      earlier->D = kRefusedDistance;
      found.append_at_end(earlier);
    }
  }
}

/// Moves the choices to the result's, each with its rank. Answers how many were duplicates and went.
int rank_among_others(SLIST<CHOICE>& found, CHOICE_SOURCE source, const SlotRun& run) {
  // Ranks are handed out in the order of the list, apart for the slot's own source and for the
  // rest, so choices of another source don't push its own ones down. Duplicates take no rank.
  SourceRanks own;
  SourceRanks others;
  int duplicates = 0;
  while (CHOICE* choice = found.pop_front()) {
    if (choice->flags.has(ChoiceFlag::duplicate)) {
      drop(choice, *run.result);
      ++duplicates;
      continue;
    }
    choice->R = (choice->source == source ? own : others).next(*choice);
    choice_list_insert(choice, *run.choices);
  }
  return duplicates;
}

int add_reject(CHOICE_SOURCE source, SLIST<CHOICE>& choices) {
  choice_list_insert(choice_new(choice_init_single(source, kRefusedDistance, kRejectCode)), choices);
  return 1;
}

int classify_with_slot_core(const CLASSIFIER_SLOT& slot, const SlotRun& run) {
  const CHAR_RESULT& result = *run.result;
  const bool is_too_large = result.box.width() > kLargestCharacter || result.box.height() > kLargestCharacter;
  if (is_too_large && !run.expected) return add_reject(slot.status, *run.choices);

  SLIST<CHOICE> found = ask(slot, run);
  // Nothing was scored, so the earlier choices stay untouched and their number is the answer.
  if (run.expected && found.empty()) return static_cast<int>(run.choices->size());
  // A font_id of 0 stands for no font, and there is nothing to compare heights with.
  if (run.font_id >= 1 && resolve_tall_letters) {
    group_resolve_tall_letters(run.font_id, *result.first_group, *run.result, found);
  }
  const LineRows& rows = result.first_group->rows;
  // Equal rows give small letters no height to measure by. The choices then keep the classifier's
  // order and codes.
  if (rows.base != rows.mean) found = fit_to_line(found, slot.status, run);

  // Counted before the earlier choices join, so that those merely kept don't pass for an answer.
  // With 3 found and 1 dropped as a duplicate the result is 2; at 0 a reject is entered.
  int count = static_cast<int>(found.size());
  take_back_earlier(found, slot.status, run);
  count -= rank_among_others(found, slot.status, run);
  return count > 0 ? count : add_reject(slot.status, *run.choices);
}

}  // namespace

int classify_with_slot(CLASSIFIER_SLOT& slot, const SlotRun& run) {
  // A channel that is switched off leaves the choices alone, without even a reject.
  if (!slot.channel->lets_run()) return 0;
  const int count = classify_with_slot_core(slot, run);
  const auto run_again = [&](CHOICE* expected, SLIST<CHOICE>& choices) {
    // Calls the core, so that a repeated run isn't reported again. It fills the list it is given
    // and has no image yet, which is made anew if needed.
    classify_with_slot_core(slot, {run.result, run.font_id, run.groups, &choices, expected});
  };
  debug_channel_report(*slot.channel, {.result = run.result,
                                       .groups = run.groups,
                                       .choices = run.choices,
                                       .classifier = slot.name.c_str(),
                                       .source = slot.status,
                                       .run_again = run_again});
  return count;
}

}  // namespace tevk
