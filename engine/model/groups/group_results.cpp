// Results over runs of groups, and how they follow when a group moves.
#include <algorithm>

#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_links.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/outlines/chain_outline.h"

namespace tevk {

void result_drop(CHAR_RESULT* result) {
  result->first_group->starting_results.remove(result);
  result_free(result);
}

void result_enter(CHAR_RESULT* result, CHAR_GROUP* first) {
  result->first_group = first;
  SLIST_ITERATOR<CHAR_RESULT> place(first->starting_results);
  const CHAR_RESULT* at = place.begin();
  while (at && at->group_count <= result->group_count) at = place.next();
  place.insert(result);
}

void move_ends(CHAR_GROUP& from, CHAR_GROUP* to) {
  while (CHAR_RESULT* result = from.ending_results.front()) result_set_end(*result, to);
}

CHAR_GROUP* first_of_word(CHAR_GROUP* group, const DLIST<CHAR_GROUP>& groups) {
  for (;;) {
    CHAR_GROUP* previous = groups.previous_of(group);
    if (!previous || previous->space_kind != BreakKind::none) return group;
    group = previous;
  }
}

void recount_results(CHAR_GROUP* place, const DLIST<CHAR_GROUP>& groups) {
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
    if (group->space_kind != BreakKind::none) return nullptr;
    box |= group->box;
    ++count;
    perimeter += group_perimeter(*group);
    if (const CHAR_RESULT* single = result_list_find_single(group->starting_results)) {
      strong_chops += single->strong_chops;
      highest_chop = std::max<int>(highest_chop, single->highest_chop);
    }
    if (group == first) continue;
    strong_chops += is_strong_chop(group->cut_value);
    highest_chop = std::max<int>(highest_chop, group->cut_value);
  }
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
  group->starting_results.insert_at_front(result);
  return result;
}

}  // namespace tevk
