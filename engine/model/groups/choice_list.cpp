// The order of choice lists, and their ranking by source.
#include <algorithm>
#include <cassert>
#include <optional>
#include <string_view>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/choice.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

/// Lower keys come first among the choices that aren't scored: by rank or fit, then by distance and source.
int sort_key(int first, const CHOICE& choice) {
  // The distance and source together stay within -32768 to 32526, so they can't outweigh a step of
  // 0x10000 in `first`: rank 0 with distance 127 still sorts ahead of rank 1 with distance -128.
  return first * 0x10000 + choice.D * 0x100 + static_cast<int>(choice.source);
}
int key_by_rank(const CHOICE& choice) { return sort_key(choice.R, choice); }
int key_by_fit(const CHOICE& choice) { return sort_key(choice.flags.has(ChoiceFlag::misfit), choice); }

template <int (*key)(const CHOICE&)>
void insert_ordered(CHOICE* choice, SLIST<CHOICE>& list) {
  assert(!choice->retired);
  SLIST_ITERATOR<CHOICE> place(list);
  CHOICE* at = place.begin();
  bool seen = false;
  // Steps over a choice that stays ahead of the new one. Among those with the same codes the first
  // loses its duplicate mark and later ones get it; `seen` then tells whether the new one is a
  // duplicate itself.
  auto pass = [&] {
    if (choice_equal(*at, *choice)) {
      at->flags.set(ChoiceFlag::duplicate, seen);
      seen = true;
    }
    at = place.next();
  };

  // Ties are passed, so a new choice goes behind those of equal score or key. An unscored one
  // skips the scored part without comparing codes, as duplicates are counted separately in the two
  // parts.
  if (is_scored(choice)) {
    while (is_scored(at) && at->CLP >= choice->CLP) pass();
  } else {
    while (is_scored(at)) at = place.next();
    const int own_key = key(*choice);
    while (at && key(*at) <= own_key) pass();
  }
  choice->flags.set(ChoiceFlag::duplicate, seen);
  place.insert(choice);

  // Equal choices behind the new one are now duplicates, but a scored choice marks only scored
  // ones.
  for (; at && (is_scored(at) || !is_scored(choice)); at = place.next()) {
    if (choice_equal(*at, *choice)) at->flags.set(ChoiceFlag::duplicate);
  }
}

// Ranks the survivors in list order without moving them. For CSEL the current choice is set anew
// to the first one that survives.
void rank_source(SLIST<CHOICE>& list, CHAR_RESULT& result, CHOICE_SOURCE source, std::u16string_view dropped) {
  if (source == CHOICE_SOURCE::CSEL) result.current_choice = nullptr;
  SourceRanks ranks;
  SLIST_ITERATOR<CHOICE> place(list);
  for (CHOICE* choice = place.begin(); choice;) {
    if (choice->source != source) {
      choice = place.next();
      continue;
    }
    // Only the first code is tested, so a longer choice that begins with a dropped letter goes
    // too.
    if (choice->code_count > 0 && dropped.find(choice->codes[0]) != dropped.npos) {
      // The choice must leave the list and the result's pointers before it is freed; the iterator
      // then stands at the one that followed.
      place.remove();
      result_forget_choice(result, choice);
      choice_free(choice);
      choice = *place;
      continue;
    }
    choice->R = ranks.next(*choice);
    if (source == CHOICE_SOURCE::CSEL && !result.current_choice) result.current_choice = choice;
    choice = place.next();
  }
}

}  // namespace

// Distances 10, 10, 14 get ranks 0, 0, 1. If the second 10 is a CSEL misfit after a fitting
// choice, it gets 1 and the 14 gets 2. The previous choice is kept by pointer and must stay
// readable until the next call.
int8_t SourceRanks::next(const CHOICE& choice) {
  const bool misfits_rank_lower = choice.source == CHOICE_SOURCE::CSEL || choice.source == CHOICE_SOURCE::FWX;
  const bool is_first_misfit = misfits_rank_lower && previous_ && choice.flags.has(ChoiceFlag::misfit) &&
                               !previous_->flags.has(ChoiceFlag::misfit);
  if (!previous_ || choice.D != previous_->D || is_first_misfit) ++rank_;
  previous_ = &choice;
  return static_cast<int8_t>(std::min(rank_, 127));
}

void choice_list_insert(CHOICE* choice, SLIST<CHOICE>& list) { insert_ordered<key_by_rank>(choice, list); }
void choice_list_insert_by_fit(CHOICE* choice, SLIST<CHOICE>& list) { insert_ordered<key_by_fit>(choice, list); }

void choice_list_mark_duplicates(SLIST<CHOICE>& list) {
  for (CHOICE* choice : list) choice->flags.clear(ChoiceFlag::duplicate);
  for (const CHOICE* choice : list) {
    // A marked choice can be skipped, since the first of its equals has already marked the later
    // ones.
    if (choice->flags.has(ChoiceFlag::duplicate)) continue;
    for (CHOICE* later = list.next_of(choice); later; later = list.next_of(later)) {
      if (is_scored(choice) && !is_scored(later)) break;
      if (choice_equal(*later, *choice)) later->flags.set(ChoiceFlag::duplicate);
    }
  }
}

// Compares neighbours and moves the later one forward when its score is higher; everything up to
// `choice` is in order meanwhile. With 90, 70, 80 the 80 goes straight in front of the 70; with
// 90, 70, 95 the 95 must pass the 90 too and is inserted from the start of the list.
void choice_list_reorder_scored(SLIST<CHOICE>& list) {
  CHOICE* choice = list.front();
  while (is_scored(choice)) {
    CHOICE* next = list.next_of(choice);
    if (!is_scored(next) || choice->CLP >= next->CLP) {
      choice = next;
      continue;
    }
    const CHOICE* previous = list.previous_of(choice);
    list.remove(next);
    if (previous && previous->CLP < next->CLP) {
      choice_list_insert(next, list);
      continue;
    }
    SLIST_ITERATOR<CHOICE>(list, choice).insert(next);
    // The two have changed places, so the duplicate mark must move to the one that is now behind.
    if (choice_equal(*choice, *next) && !choice->flags.has(ChoiceFlag::duplicate)) {
      choice->flags.set(ChoiceFlag::duplicate);
      next->flags.clear(ChoiceFlag::duplicate);
    }
  }
}

void choice_list_rank_source(SLIST<CHOICE>& list, CHAR_RESULT& result, CHOICE_SOURCE source) {
  rank_source(list, result, source, u"Il1");
}
void choice_list_rank_source_slash(SLIST<CHOICE>& list, CHAR_RESULT& result, CHOICE_SOURCE source) {
  rank_source(list, result, source, u"/");
}

void choice_list_clear(SLIST<CHOICE>& list) {
  while (CHOICE* choice = list.pop_front()) choice_free(choice);
}

void choice_list_show(CHAR_RESULT& result, MANWIN& window, const std::function<void(MANWIN&, CHOICE&)>& draw) {
  window.update();
  for (CHOICE* choice : result.choices) {
    window.update();
    if (draw) draw(window, *choice);
  }
}

// One static object for all callers, outside the page's records: a change to it would show
// everywhere, and it must not go to choice_free.
CHOICE* shared_reject_choice() {
  static CHOICE reject = choice_init_single(CHOICE_SOURCE::CSEL, kRefusedDistance, kRejectCode);
  return &reject;
}

// The result's pointers are moved to the copies, so that `to` doesn't point into the other
// result's list. Choices that `to` already has stay in front.
void result_copy_choices_to(const CHAR_RESULT& from, CHAR_RESULT& to) {
  for (const CHOICE* choice : from.choices) {
    CHOICE* copy = choice_new(*choice);
    to.choices.append_at_end(copy);
    if (choice == from.current_choice) to.current_choice = copy;
    if (choice == from.adaptive_choice) to.adaptive_choice = copy;
  }
  // Reached when the source's current choice is null or isn't in its list, as with the shared
  // reject choice.
  if (!to.current_choice) to.current_choice = shared_reject_choice();
  for (ResultFlag flag : {ResultFlag::csel_join, ResultFlag::pcc_junk, ResultFlag::csel_misfit}) {
    to.flags.set(flag, from.flags.has(flag));
  }
}

}  // namespace tevk
