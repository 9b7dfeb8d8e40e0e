// Joining groups, and taking them out of their region.
#include <algorithm>
#include <atomic>
#include <vector>

#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/group_links.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/model/regions/text_line.h"
#include "engine/model/words/word_graph.h"

namespace tevk {
namespace {

// Two results over the same groups share both their first and their end group, so a search of one
// group's ending results for a given first group tells whether that span exists already.
CHAR_RESULT* find_start(const ISLIST<CHAR_RESULT>& results, const CHAR_GROUP* first) {
  for (CHAR_RESULT* result : results) {
    if (result->first_group == first) return result;
  }
  return nullptr;
}

/// Frees the results that would say the same as others once the group is gone.
void drop_doubled_results(CHAR_GROUP* group, const DLIST<CHAR_GROUP>& groups) {
  const CHAR_GROUP* next = groups.next_of(group);
  // Collected first and dropped afterwards, since result_drop unlinks from the very list the inner
  // loop walks.
  std::vector<CHAR_RESULT*> doubled;
  for (CHAR_GROUP* first : GroupRun(first_of_word(group, groups), group, groups)) {
    // With groups A B C and B about to go, a result from A ending at B and one from A ending at C
    // would both cover just A. The one that ends at C is dropped, and the other has its end moved
    // by group_take_out.
    if (!find_start(group->ending_results, first)) continue;
    for (CHAR_RESULT* result : first->starting_results) {
      if (result->end_group == next) doubled.push_back(result);
    }
  }
  for (CHAR_RESULT* result : doubled) result_drop(result);
}

}  // namespace

// Frees `b`, so the caller must have removed it from its list first, as group_join_result does.
void group_absorb(CHAR_GROUP* a, CHAR_GROUP* b) {
  a->align_score = std::max(a->align_score, b->align_score);
  a->nbr_score = std::max(a->nbr_score, b->nbr_score);
  // The repeat flags survive only when both groups carry them, while pending chops in either group
  // are enough.
  for (GroupFlag flag : {GroupFlag::row_repeat, GroupFlag::sure_row_repeat}) {
    if (!b->flags.has(flag)) a->flags.clear(flag);
  }
  if (b->flags.has(GroupFlag::chops_pending)) a->flags.set(GroupFlag::chops_pending);
  if (a->rows.base == kUnsetRow) a->rows = b->rows;
  a->outlines.splice_back(b->outlines);
  a->box |= b->box;
  group_forget_measures(*a);
  result_list_clear(a->starting_results);
  group_free(b);
}

// Expects a detached result, with its end group set but held by no list, as result_make_span makes
// on request. Joining A B C for a result that ends at D leaves A D: B and C are absorbed into A
// one at a time, and without an end the loop runs to the end of the list.
void group_join_result(CHAR_RESULT* result, DLIST<CHAR_GROUP>& groups) {
  CHAR_GROUP* first = result->first_group;
  CHAR_GROUP* end = result->end_group;
  result_list_clear(first->starting_results);
  while (CHAR_GROUP* group = groups.next_of(first)) {
    if (group == end) break;
    while (!group->ending_results.empty()) result_drop(group->ending_results.front());
    groups.remove(group);
    group_absorb(first, group);
  }
  result->end_group = nullptr;  // it was detached: no list holds it
  result_set_end(*result, end);
  result->group_count = 1;
  first->starting_results.insert_at_front(result);
  // Results that begin earlier in the word and run across the joined groups still have the old
  // counts.
  recount_results(first, groups);
}

void group_take_out(CHAR_GROUP* group, DLIST<CHAR_GROUP>& groups) {
  CHAR_GROUP* next = groups.next_of(group);
  CHAR_GROUP* previous = groups.previous_of(group);
  // Must come before move_ends, because doubled results are recognised by others still ending at
  // this group.
  drop_doubled_results(group, groups);
  move_ends(*group, next);
  while (CHAR_RESULT* result = group->starting_results.pop_front()) {
    // A result that began with the group lives on if it reaches past the next group's start and no
    // result from `next` to the same end exists. Taking B out of B C D turns B C into C alone.
    const bool is_wanted =
        result->end_group && result->end_group != next && !find_start(result->end_group->ending_results, next);
    if (!is_wanted) {
      result_free(result);
      continue;
    }
    // Lowered before result_enter, which sorts by this count.
    --result->group_count;
    result_enter(result, next);
  }
  groups.remove(group);
  group_free(group);
  if (CHAR_GROUP* place = next ? next : previous) recount_results(place, groups);
}

void replace_in_region(const CHAR_GROUP& group, CHAR_GROUP* first, CHAR_GROUP* last, POLY_REGN& region) {
  // Others may work on other words of the region, and look for their own groups here.
  auto replace = [&group](CHAR_GROUP*& place, CHAR_GROUP* by) {
    const std::atomic_ref<CHAR_GROUP*> shared(place);
    if (shared.load(std::memory_order_relaxed) == &group) shared.store(by, std::memory_order_relaxed);
  };
  for (WORD_GRAPH_NODE* node : region.graph_nodes) {
    replace(node->first_group, first);
    // End groups lie just behind what they close, so they move on to `first` like the beginnings;
    // a line's last group belongs to the line and takes `last`.
    replace(node->end_group, first);
  }
  for (TEXT_LINE* line : region.text_lines) {
    replace(line->first_group, first);
    replace(line->last_group, last);
    replace(line->end_group, first);
  }
}

CHAR_GROUP* group_remove(CHAR_GROUP* group, POLY_REGN& region, int side) {
  CHAR_GROUP* next = region.groups.next_of(group);
  CHAR_GROUP* previous = region.groups.previous_of(group);
  WORD_GRAPH_NODE* emptied = nullptr;
  // Looked up before replace_in_region, which would overwrite the two ends that show the group was
  // the word's only one.
  for (WORD_GRAPH_NODE* node : region.graph_nodes) {
    if (node->first_group == group && node->end_group == next) emptied = node;
  }
  while (POLY_STEP* outline = group->outlines.pop_front()) delete unlink_outline(outline);
  replace_in_region(*group, next, previous, region);
  group_take_out(group, region.groups);
  if (!emptied) return next;

  // One of the spaces round the word goes as well.
  emptied->first_group = emptied->end_group = nullptr;
  // At most one neighbour goes: the next for a `side` of 0 or more, the previous for a negative
  // one, and whichever exists at either end of the list.
  const bool takes_next = next && (side >= 0 || !previous);
  const bool takes_previous = previous && (side < 0 || !next);
  if (takes_next) next = group_remove(next, region, side);
  wordgraph_node_remove(*emptied, region);
  if (takes_previous) group_remove(previous, region, side);
  return next;
}

}  // namespace tevk
