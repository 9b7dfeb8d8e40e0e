/*
 * Changes the list of groups and the word graph in step, and leaves the words themselves for
 * later. An insertion splits a node in two, a removal joins two into one, and a change of kind
 * leaves the nodes as they are. Nodes whose characters change are noted, and what is taken out is
 * set aside rather than freed. Until `finish` runs, the arcs of the graph don't fit the changed
 * nodes; it drops the chosen words, frees what was set aside, and then makes arcs and line ends
 * anew.
 */
#include "engine/recog/spacing/space_edits.h"

#include <algorithm>

#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "host/base/log.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD spacing_debug{0};

// Only for a space that stops being real: one that changes between the other kinds keeps its
// choices.
void add_no_space_choice(CHAR_RESULT& space) {
  choice_list_insert(choice_new(choice_init_from_score(kNoSpaceChoice, CHOICE_SOURCE::SYSTEM, 0)), space.choices);
}

void keep_space_choices(CHAR_RESULT& space) {
  for (CHOICE* choice = space.choices.front(); choice;) {
    // The next choice is taken first, since this one may be freed.
    CHOICE* next = space.choices.next_of(choice);
    if (choice->codes[0] != kSpaceChoice) {
      result_forget_choice(space, choice);
      space.choices.remove(choice);
      choice_free(choice);
    }
    choice = next;
  }
}

bool reaches_over(const CHAR_RESULT& result, const CHAR_GROUP& space, const DLIST<CHAR_GROUP>& groups) {
  for (const CHAR_GROUP* group : GroupRun(result, groups)) {
    if (group == &space) return true;
  }
  return false;
}

// A result that starts before the new space and runs across it would read characters of two words
// as one, so it goes.
void free_results_over(CHAR_GROUP& space, const WORD_GRAPH_NODE& node, const DLIST<CHAR_GROUP>& groups) {
  for (CHAR_GROUP* group : GroupRun(node.first_group, &space, groups)) {
    for (CHAR_RESULT* result = group->starting_results.front(); result;) {
      CHAR_RESULT* next = group->starting_results.next_of(result);
      if (reaches_over(*result, space, groups)) {
        group->starting_results.remove(result);
        result_free(result);
      }
      result = next;
    }
  }
}

// Ends only because `result_set_end` takes each result off the list of `from`; `to` must therefore
// be another group.
void move_results_end(CHAR_GROUP& from, CHAR_GROUP* to) {
  while (CHAR_RESULT* result = from.ending_results.front()) result_set_end(*result, to);
}

I2BOX box_of_groups(const WORD_GRAPH_NODE& node, const DLIST<CHAR_GROUP>& groups) {
  I2BOX box;
  for (const CHAR_GROUP* group : GroupRun(node.first_group, node.end_group, groups)) box |= group->box;
  return box;
}

/// The word over the node alone, as long as it holds.
WORD_ARC* own_arc(const WORD_GRAPH_NODE& node) {
  for (WORD_ARC* arc : node.outgoing) {
    if (arc->last == &node) return arc;
  }
  return nullptr;
}

}  // namespace

CHAR_GROUP* SPACE_EDITS::space_behind(const CHAR_RESULT& cell) {
  CHAR_GROUP* end = cell.end_group;
  // Null also at the end of the groups, so null alone doesn't prove that a character follows.
  return end && end->space_kind != BreakKind::none ? end : nullptr;
}

WORD_GRAPH_NODE* SPACE_EDITS::node_ending_at(const CHAR_GROUP& space) const {
  for (WORD_GRAPH_NODE* node : region_.graph_nodes) {
    if (node->end_group == &space) return node;
  }
  return nullptr;
}

// A node is known by the space that ends it, so the search goes forward to the next space first.
// Null when the groups run out before one comes.
WORD_GRAPH_NODE* SPACE_EDITS::node_around(const CHAR_GROUP& group) const {
  const CHAR_GROUP* at = &group;
  while (at && at->space_kind == BreakKind::none) at = region_.groups.next_of(at);
  return at ? node_ending_at(*at) : nullptr;
}

CHAR_GROUP* SPACE_EDITS::insert(BreakKind kind, const CHAR_RESULT& left, const CHAR_RESULT& right) {
  CHAR_GROUP* next = right.first_group;
  WORD_GRAPH_NODE* node = left.end_group == next ? node_around(*next) : nullptr;
  if (!node) return nullptr;
  CHAR_GROUP* space = group_make_from_code(*region_.groups.previous_of(next), next, kind);
  CHAR_RESULT* own_result = space->starting_results.front();
  // The space's own result is unhooked while the results that ended at `next` are moved to end at
  // the space. Otherwise it would be moved along with them and end at the group where it starts.
  result_set_end(*own_result, nullptr);
  move_results_end(*next, space);
  result_set_end(*own_result, next);
  DLIST_ITERATOR<CHAR_GROUP>(region_.groups, next).insert_before(space);
  // Has to wait until the space is in the list, as the walk over a result's groups finds it only
  // there.
  free_results_over(*space, *node, region_.groups);

  // The old node keeps the front part and the new one takes the rest: "ab" before space S becomes
  // "a" before the new space and "b" before S. The old end and kind must be copied before they are
  // overwritten below.
  auto* behind = new WORD_GRAPH_NODE;
  behind->first_group = next;
  behind->end_group = node->end_group;
  behind->break_kind = node->break_kind;
  behind->text_line = node->text_line;
  behind->font = node->font;
  node->end_group = space;
  node->break_kind = kind;
  DLIST_ITERATOR<WORD_GRAPH_NODE>(region_.graph_nodes, node).append(behind);
  for (WORD_GRAPH_NODE* part : {node, behind}) {
    part->box = box_of_groups(*part, region_.groups);
    changed_nodes_.push_back(part);
  }
  changed_ = true;
  return space;
}

void SPACE_EDITS::set_kind(BreakKind kind, CHAR_GROUP& space) {
  if (space.space_kind == kind) return;
  CHAR_RESULT& result = *space.starting_results.front();
  // A real space keeps no reading but the space; one that was real gets back the chance to be read
  // as none.
  if (kind == BreakKind::real) {
    keep_space_choices(result);
  } else if (space.space_kind == BreakKind::real) {
    add_no_space_choice(result);
  }
  group_set_space_kind(space, kind);
  if (WORD_GRAPH_NODE* node = node_ending_at(space)) node->break_kind = kind;
  // The node isn't noted as changed, because its characters are the same: `finish` keeps the word
  // over it alone.
  changed_ = true;
}

CHAR_GROUP* SPACE_EDITS::make_real(const CHAR_RESULT& left, const CHAR_RESULT& right) {
  CHAR_GROUP* space = space_behind(left);
  if (!space) return insert(BreakKind::real, left, right);
  set_kind(BreakKind::real, *space);
  return space;
}

void SPACE_EDITS::remove(CHAR_GROUP& space) {
  WORD_GRAPH_NODE* node = node_ending_at(space);
  WORD_GRAPH_NODE* next = node ? region_.graph_nodes.next_of(node) : nullptr;
  // Without a node behind it the space parts nothing, and all stays as it was.
  if (!next || !next->first_group) return;
  move_results_end(space, next->first_group);
  region_.groups.remove(&space);
  removed_spaces_.push_back(&space);

  // The front node takes over the end and the kind of the one behind, whose place in the graph
  // then goes.
  node->end_group = next->end_group;
  node->break_kind = next->break_kind;
  node->box |= next->box;
  region_.graph_nodes.remove(next);
  removed_nodes_.push_back(next);
  changed_nodes_.push_back(node);
  changed_ = true;
}

bool SPACE_EDITS::finish() {
  if (!changed_) return false;
  // The chosen words go first, because they refer to arcs that the next steps remove.
  region_.word_positions.clear();
  free_removed();
  rebuild_words();
  relink_lines();
  changed_ = false;
  return true;
}

void SPACE_EDITS::free_removed() {
  for (WORD_GRAPH_NODE* node : removed_nodes_) {
    while (WORD_ARC* arc = node->outgoing.front()) wordgraph_remove_arc(arc, region_);
    while (WORD_ARC* arc = node->incoming.front()) wordgraph_remove_arc(arc, region_);
    // A node that an earlier insertion noted may have been joined to another since; its pointer
    // must not stay behind.
    std::erase(changed_nodes_, node);
    delete node;
  }
  removed_nodes_.clear();
  for (CHAR_GROUP* space : removed_spaces_) {
    // The space's own result still ends at the group behind, which must not keep it in its list
    // once it is freed.
    result_set_end(*space->starting_results.front(), nullptr);
    group_free(space);
  }
  removed_spaces_.clear();
}

/// Words over several nodes go, those over one that hasn't changed stay.
void SPACE_EDITS::rebuild_words() {
  for (WORD_GRAPH_NODE* node : region_.graph_nodes) {
    WORD_GRAPH_NODE* next = region_.graph_nodes.next_of(node);
    const bool is_changed = std::ranges::find(changed_nodes_, node) != changed_nodes_.end();
    // A changed node loses even the word over itself, which was read for other characters.
    WORD_ARC* kept = is_changed ? nullptr : own_arc(*node);
    for (WORD_ARC* arc = node->outgoing.front(); arc;) {
      WORD_ARC* next_arc = node->outgoing.next_of(arc);
      if (arc != kept) wordgraph_remove_arc(arc, region_);
      arc = next_arc;
    }
    // The last node has no node for a word to lead to, so it is left without one.
    if (!next || !node->first_group) continue;
    if (kept) {
      kept->span = 1;
      wordgraph_arc_set_target(*kept, next);
    } else if (is_changed) {
      // The new word has only the box and font of its node. An unchanged node that had no word of
      // its own gets none.
      wordgraph_add_arc(*node, *node, *next, node->box, 1)->font = static_cast<int32_t>(node->font);
      wordgraph_node_reindex(*node, region_);
    }
  }
  changed_nodes_.clear();
}

// Relies on the nodes of a line following one another. For a, b, c on one line, a is set as first
// once, while the last is overwritten until it is c.
void SPACE_EDITS::relink_lines() {
  const TEXT_LINE* line = nullptr;
  for (WORD_GRAPH_NODE* node : region_.graph_nodes) {
    if (!node->text_line) continue;
    if (node->text_line != line) node->text_line->first_word = node;
    node->text_line->last_word = node;
    line = node->text_line;
  }
}

// The default argument is evaluated where the call stands, so the log gets the line of the caller,
// which tells the tests apart.
void log_judged_gap(int place) {
  if (spacing_debug) global_log.trace_point(place);
}

}  // namespace tevk
