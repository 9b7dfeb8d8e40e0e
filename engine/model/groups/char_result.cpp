/*
 * Manages the life of results and answers questions about their choices and neighbours. A result
 * is reached from both ends: the first group owns it through its starting results, while the end
 * group merely lists it, which result_set_end keeps in step with end_group. Through these two
 * lists a neighbouring single-group result is found without walking along the line. The result
 * owns its choices; current_choice and adaptive_choice only point at them and have to be reset
 * when a choice goes.
 */
#include "engine/model/groups/char_result.h"

#include <algorithm>
#include <cassert>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/page_records.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD strong_chop_value{50};

constexpr int kMaxPerimeter = 32767;

uint8_t clamp_byte(int value) { return static_cast<uint8_t>(std::clamp(value, 0, 255)); }

bool is_reject(const CHOICE& choice) { return choice.codes[0] == kRejectCode; }

CHOICE* first_choice_of(const CHAR_RESULT& result, CHOICE_SOURCE source) {
  for (CHOICE* choice : result.choices) {
    if (choice->source == source) return choice;
  }
  return nullptr;
}

void delete_outlines(CHAR_GROUP& traced) {
  while (POLY_STEP* outline = traced.outlines.pop_front()) delete outline;
}

template <class List>
CHAR_RESULT* find_single(const List& results) {
  // Starting results have the single-group one in front, but ending results stand in the order in
  // which they were entered, so the whole list may have to be walked.
  for (CHAR_RESULT* result : results) {
    if (result->group_count == 1) return result;
  }
  return nullptr;
}

}  // namespace

CHAR_RESULT::~CHAR_RESULT() {
  // Only the outlines are deleted here, as the traced group itself is an item of the page records.
  if (traced_group) delete_outlines(*traced_group);
}

CHAR_RESULT* result_init() { return page_records().results.make(); }

CHAR_RESULT* result_init_span(CHAR_GROUP* first, CHAR_GROUP* end, const I2BOX& box, int group_count, int perimeter) {
  CHAR_RESULT* result = result_init();
  result->first_group = first;
  result->box = box;
  result->group_count = static_cast<uint16_t>(group_count);
  // Clamped before the cast: a perimeter of 70000 would wrap to 4464 in 16 bits, but is stored as
  // 32767.
  result->perimeter = static_cast<uint16_t>(std::clamp(perimeter, 0, kMaxPerimeter));
  if (end) result_set_end(*result, end);
  return result;
}

// The box, parted_box, settled, choices and groups keep their defaults, so the clone stands in no
// group's list until the caller enters it.
CHAR_RESULT* result_clone(const CHAR_RESULT& source) {
  CHAR_RESULT* copy = result_init();
  copy->flags = source.flags;
  copy->context_cost = source.context_cost;
  copy->second_context_cost = source.second_context_cost;
  copy->least_context_cost = source.least_context_cost;
  copy->perimeter = source.perimeter;
  copy->group_count = source.group_count;
  copy->strong_chops = source.strong_chops;
  copy->highest_chop = source.highest_chop;
  copy->chop_score = source.chop_score;
  copy->chop_tries = source.chop_tries;
  return copy;
}

CHAR_RESULT* result_copy(const CHAR_RESULT& source) {
  CHAR_RESULT* copy = result_clone(source);
  copy->box = source.box;
  result_copy_choices_to(source, *copy);
  return copy;
}

void result_free(CHAR_RESULT* result) {
  result_release_image(*result);
  choice_list_clear(result->choices);
  // Who still reads the result finds the end of its run, but the end group no longer lists it.
  if (result->end_group) result->end_group->ending_results.remove(result);
  page_records().results.retire(result);
}

void result_release_image(CHAR_RESULT& result) {
  if (CHAR_GROUP* traced = result.traced_group) {
    // Has to come before group_free, which only empties the outline list and would leave these
    // outlines without an owner.
    delete_outlines(*traced);
    group_free(traced);
    result.traced_group = nullptr;
  }
  result.bitmap.reset();
}

void result_list_clear(SLIST<CHAR_RESULT>& results) {
  while (CHAR_RESULT* result = results.pop_front()) result_free(result);
}

void result_set_end(CHAR_RESULT& result, CHAR_GROUP* end) {
  assert(!result.retired);
  // Done while end_group still leads to the list that holds the result. Given the same end again,
  // the result moves to the back of that list.
  if (result.end_group) result.end_group->ending_results.remove(&result);
  result.end_group = end;
  if (end) end->ending_results.append_at_end(&result);
}

void result_set_chop_score(CHAR_RESULT& result, int score) { result.chop_score = clamp_byte(score); }

CHOICE* result_best_choice(const CHAR_RESULT& result) {
  if (result.current_choice && !is_reject(*result.current_choice)) return result.current_choice;
  for (CHOICE* choice : result.choices) {
    if (!is_reject(*choice)) return choice;
  }
  // Here the current choice is a reject or null; null comes back even if the list holds rejects.
  return result.current_choice;
}

CHOICE* result_choice_or_reject(const CHAR_RESULT& result) {
  if (result.current_choice && is_reject(*result.current_choice)) return result.current_choice;
  // A current choice that is no reject gets no preference: when CSEL's is current and PCC has one
  // too, PCC's is returned.
  if (CHOICE* choice = first_choice_of(result, CHOICE_SOURCE::PCC)) return choice;
  const bool is_space = result.first_group && result.first_group->space_kind != BreakKind::none;
  if (is_space && !result.choices.empty()) return result.choices.front();
  if (CHOICE* choice = first_choice_of(result, CHOICE_SOURCE::FWX)) return choice;
  return shared_reject_choice();
}

// Without a match the current choice stays as it was.
void result_select_csel_choice(CHAR_RESULT& result, char16_t code) {
  for (CHOICE* choice : result.choices) {
    if (choice->source != CHOICE_SOURCE::CSEL || choice->R != 0 || !is_one_of(*choice, {&code, 1})) continue;
    result.current_choice = choice;
    return;
  }
}

bool result_has_choice_from_other_source(const CHAR_RESULT& result, char16_t code, CHOICE_SOURCE source) {
  for (const CHOICE* choice : result.choices) {
    if (choice->source != source && is_one_of(*choice, {&code, 1})) return true;
  }
  return false;
}

void result_clear_choices(CHAR_RESULT& result) {
  choice_list_clear(result.choices);
  result.current_choice = nullptr;
  result.adaptive_choice = nullptr;
}

void result_forget_choice(CHAR_RESULT& result, const CHOICE* choice) {
  // Both pointers are checked because they may refer to the same choice. The choice itself stays
  // in the list, for the caller to remove.
  if (result.current_choice == choice) result.current_choice = nullptr;
  if (result.adaptive_choice == choice) result.adaptive_choice = nullptr;
}

CHAR_RESULT* result_over(const CHAR_GROUP& first, const CHAR_GROUP* end) {
  for (CHAR_RESULT* result : first.starting_results) {
    // A null end finds a result that has no end group, as one that runs to the end of the line.
    if (result->end_group == end) return result;
  }
  return nullptr;
}

CHAR_RESULT* result_list_find_single(const SLIST<CHAR_RESULT>& starting_results) {
  return find_single(starting_results);
}
CHAR_RESULT* result_list_find_single(const ISLIST<CHAR_RESULT>& ending_results) { return find_single(ending_results); }

CHAR_RESULT* single_before(const CHAR_RESULT& result) {
  // What ends at the first group covers the groups just before it: in a line A B C, a result over
  // B and C finds that of A among B's ending results.
  return result_list_find_single(result.first_group->ending_results);
}

CHAR_RESULT* single_after(const CHAR_RESULT& result) {
  return result.end_group ? result_list_find_single(result.end_group->starting_results) : nullptr;
}

bool is_space(const CHAR_RESULT& result) { return is_space(*result.first_group); }

bool is_strong_chop(int value) { return value >= strong_chop_value; }

void result_update_chop_count(CHAR_RESULT& result) {
  int strong = 0;
  int highest = 0;
  for (const POLY_STEP* outline : result.first_group->outlines) {
    for (const CHOP* chop : outline->chop_list()) {
      // Chops that fail this test count neither as strong nor for the highest value; if none
      // passes, both fields become 0.
      if (chop->side != -1 || chop->next || is_rejected(*chop)) continue;
      strong += is_strong_chop(chop->value);
      highest = std::max<int>(highest, chop->value);
    }
  }
  // With the threshold at 50, values of 30, 60 and 80 give 2 strong chops and a highest of 80.
  // More than 255 strong ones are stored as 255, where a plain cast would turn 300 into 44.
  result.strong_chops = clamp_byte(strong);
  result.highest_chop = clamp_byte(highest);
}

}  // namespace tevk
