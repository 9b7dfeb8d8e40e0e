// Results over runs of groups, and how they follow when a group moves.
#include <algorithm>
#include <vector>

#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_links.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"

namespace tevk {

void result_drop(CHAR_RESULT* result) {
  result->first_group->starting_results.remove(result);
  result_free(result);
}

// The result must be out of its former list and have its group count set. Overwriting
// `first_group` loses the way back to that list, and the count decides the place, behind those
// with an equal count.
void result_enter(CHAR_RESULT* result, CHAR_GROUP* first) {
  result->first_group = first;
  SLIST_ITERATOR<CHAR_RESULT> place(first->starting_results);
  const CHAR_RESULT* at = place.begin();
  while (at && at->group_count <= result->group_count) at = place.next();
  place.insert(result);
}

// Ends when `from` has no ending results left, which relies on result_set_end taking each one off
// the list; `to` must therefore be another group.
void move_ends(CHAR_GROUP& from, CHAR_GROUP* to) {
  while (CHAR_RESULT* result = from.ending_results.front()) result_set_end(*result, to);
}

// Tests only the groups ahead of `group`, so for a space it gives the first group of the word
// before that space.
CHAR_GROUP* first_of_word(CHAR_GROUP* group, const DLIST<CHAR_GROUP>& groups) {
  for (;;) {
    CHAR_GROUP* previous = groups.previous_of(group);
    if (!previous || previous->space_kind != BreakKind::none) return group;
    group = previous;
  }
}

void recount_results(CHAR_GROUP* place, const DLIST<CHAR_GROUP>& groups) {
  // The run ends behind `place`, so results that begin with `place` are included. Call this after
  // the list and the end groups are up to date, since counts and boxes come from walking them.
  for (CHAR_GROUP* group : GroupRun(first_of_word(place, groups), groups.next_of(place), groups)) {
    for (CHAR_RESULT* result : group->starting_results) {
      int count = 0;
      result->box = {};
      for (const CHAR_GROUP* member : GroupRun(*result, groups)) {
        result->box |= member->box;
        ++count;
      }
      result->group_count = static_cast<uint16_t>(count);
    }
  }
}

CHAR_RESULT* result_make_span(CHAR_GROUP* first, CHAR_GROUP* end, const DLIST<CHAR_GROUP>& groups, bool detached) {
  I2BOX box;
  int count = 0;
  int perimeter = 0;
  int strong_chops = 0;
  int highest_chop = 0;
  for (const CHAR_GROUP* group : GroupRun(first, end, groups)) {
    // A span never crosses a space; nothing has been allocated at this point.
    if (group->space_kind != BreakKind::none) return nullptr;
    box |= group->box;
    ++count;
    perimeter += group_perimeter(*group);
    if (const CHAR_RESULT* single = result_list_find_single(group->starting_results)) {
      strong_chops += single->strong_chops;
      highest_chop = std::max<int>(highest_chop, single->highest_chop);
    }
    // The first group's cut lies ahead of the span and doesn't count. Chops inside the groups come
    // from their single results, so two strong cuts between three groups and one inside a group
    // make 3.
    if (group == first) continue;
    strong_chops += is_strong_chop(group->cut_value);
    highest_chop = std::max<int>(highest_chop, group->cut_value);
  }
  // A detached result is made without an end and gets it by plain assignment below, which keeps it
  // out of the end group's list.
  CHAR_RESULT* result = result_init_span(first, detached ? nullptr : end, box, count, perimeter);
  result->strong_chops = static_cast<uint8_t>(std::min(strong_chops, 255));
  result->highest_chop = static_cast<uint8_t>(highest_chop);
  result->flags.set(ResultFlag::span);
  if (detached) {
    result->end_group = end;
  } else {
    result_enter(result, first);
  }
  return result;
}

CHAR_RESULT* group_add_result(CHAR_GROUP* group, CHAR_GROUP* end) {
  CHAR_RESULT* result = result_init_span(group, end, group->box, 1, group_perimeter(*group));
  // A count of 1 is the lowest, so the front keeps the order that result_enter maintains.
  group->starting_results.insert_at_front(result);
  return result;
}

void group_move_before(CHAR_GROUP* group, CHAR_GROUP* left, CHAR_GROUP* right, CHAR_GROUP* pivot, POLY_REGN& region) {
  DLIST<CHAR_GROUP>& groups = region.groups;
  // Without a pivot the nearer neighbour is taken: if `left` starts 3 columns before the group and
  // `right` ends 8 columns after it, the group goes before `left`. On a tie it goes before
  // `right`.
  if (!pivot) pivot = group->box.left - left->box.left < right->box.left - group->box.right ? left : right;
  CHAR_GROUP* const behind = groups.next_of(group);
  // Already in place, so nothing may be moved.
  if (pivot == group || pivot == behind) return;

  const auto spans = [&groups](const CHAR_RESULT& result, const CHAR_GROUP* wanted) {
    for (const CHAR_GROUP* member : GroupRun(result, groups)) {
      if (member == wanted) return true;
    }
    return false;
  };
  // Moving G before L in L M G R parts the result over M G, which is dropped. The one over L M G
  // stays whole but now begins with G, so it goes to `led`, and the one over L M is left alone.
  std::vector<CHAR_RESULT*> parted, led;  // the latter begin with the group from now on
  for (const CHAR_GROUP* first : GroupRun(first_of_word(left, groups), right, groups)) {
    for (CHAR_RESULT* result : first->starting_results) {
      if (first == pivot) {
        if (spans(*result, group)) led.push_back(result);
      } else if (first == group ? result->group_count > 1 : spans(*result, group) != spans(*result, pivot)) {
        parted.push_back(result);
      }
    }
  }
  for (CHAR_RESULT* result : parted) result_drop(result);

  replace_in_region(*group, behind, groups.previous_of(group), region);
  // Closes the gap at the old place before the group leaves the list; the same is then done in
  // reverse at the new place.
  move_ends(*group, behind);
  groups.remove(group);
  CHAR_GROUP* const before = groups.previous_of(pivot);
  // Before `right` the group becomes the last of what ends with `before`. Before any other pivot,
  // words and lines that began there begin with the group instead.
  pivot == right ? replace_in_region(*before, before, group, region) : replace_in_region(*pivot, group, pivot, region);
  move_ends(*pivot, group);
  DLIST_ITERATOR<CHAR_GROUP>(groups, pivot).insert(group);
  for (CHAR_RESULT* result : led) {
    pivot->starting_results.remove(result);
    result_enter(result, group);
  }
  if (CHAR_RESULT* single = group->starting_results.front()) result_set_end(*single, pivot);
}

// Checks one direction only: a starting result with an end must be in that end group's list.
// Results without an end pass.
bool group_check_results(const GroupRun& run) {
  for (const CHAR_GROUP* group : run) {
    for (const CHAR_RESULT* result : group->starting_results) {
      if (result->end_group && !result->end_group->ending_results.contains(result)) return false;
    }
  }
  return true;
}

}  // namespace tevk
