/*
 * Marking starts from the word positions that have a choice and sets flags on the results and
 * choices their entries point to. Clearing goes over all groups of a region instead, so it also
 * finds marks of words that have since lost their place. Marking takes no old marks away, so they
 * must be cleared first when the chosen words change. The chosen_before flag is separate and
 * survives the clearing.
 */
#include "engine/recog/words/choice_marks.h"

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"

namespace tevk {
namespace {

template <class Visit>
void for_chosen_words(const ISLIST<POLY_REGN>& regions, Visit visit) {
  for (const POLY_REGN* region : regions) {
    for (const WORD_POSITION& position : region->word_positions) {
      if (position.choice) visit(*position.choice);
    }
  }
}

void mark_space_behind(const WORD_CHOICE& word) {
  const CHAR_RESULT* last = word.entries.empty() ? nullptr : word.entries.back().result;
  const CHAR_GROUP* next = last ? last->end_group : nullptr;
  // The space is no entry of the word. It is looked up in the group where the last result ends.
  if (!next || next->space_kind == BreakKind::none || next->starting_results.empty()) return;
  CHAR_RESULT& space = *next->starting_results.front();
  space.flags.set(ResultFlag::chosen);
  for (CHOICE* choice : space.choices) {
    // Only the first choice that starts with a space code is marked; the result keeps its mark
    // even if there is none.
    if (choice_code_at(*choice, 0) != kSpaceChoice) continue;
    choice->flags.set(ChoiceFlag::chosen);
    break;
  }
}

}  // namespace

void mark_chosen_choices(const ISLIST<POLY_REGN>& regions) {
  for_chosen_words(regions, [](const WORD_CHOICE& word) {
    for (const WORD_ENTRY& entry : word.entries) {
      if (entry.result) entry.result->flags.set(ResultFlag::chosen);
      if (entry.choice) entry.choice->flags.set(ChoiceFlag::chosen);
    }
    mark_space_behind(word);
  });
}

void clear_choice_marks(const ISLIST<POLY_REGN>& regions) {
  for (const POLY_REGN* region : regions) {
    for (const CHAR_GROUP* group : region->groups) {
      for (CHAR_RESULT* result : group->starting_results) {
        if (!result->flags.has(ResultFlag::chosen)) continue;  // nor are its choices
        result->flags.clear(ResultFlag::chosen);
        for (CHOICE* choice : result->choices) choice->flags.clear(ChoiceFlag::chosen);
      }
    }
  }
}

void mark_chosen_cells(const ISLIST<POLY_REGN>& regions) {
  for_chosen_words(regions, [](const WORD_CHOICE& word) {
    for (const WORD_ENTRY& entry : word.entries) {
      if (entry.result) entry.result->flags.set(ResultFlag::chosen_before);
    }
  });
}

}  // namespace tevk
