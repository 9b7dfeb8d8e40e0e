/*
 * Creates, extends and removes words over the nodes of a region. An arc stands in two lists: its
 * start node's outgoing list owns it, its target's incoming list only refers to it.
 * wordgraph_remove_arc undoes both links and also drops the region's chosen positions for the arc.
 * Deleting a node frees its outgoing arcs without touching those positions, so a single node is
 * first stripped of its arcs.
 */
#include "engine/model/words/word_graph.h"

#include <algorithm>
#include <vector>

#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"

namespace tevk {
namespace {

constexpr int kLargestSpan = 127;

/// The arc over a node alone. The last node of a region has none, nor has one whose word was given up.
WORD_ARC* own_arc(const WORD_GRAPH_NODE& node) {
  // Looking at the front is enough because wordgraph_add_arc puts single-node arcs there; the test
  // of `last` turns down a longer arc.
  WORD_ARC* arc = node.outgoing.front();
  return node.end_group && arc && arc->last == &node ? arc : nullptr;
}

/// Takes out a node without groups. Words that end at it go with it; those that ended before it now end before the
/// next node.
void remove_empty_node(WORD_GRAPH_NODE& node, POLY_REGN& region) {
  // The order matters. With nodes A, B and C and B empty, words ending at B have C as target and
  // are removed first. Only then do A's words move their target from B to C; moved earlier, they
  // would be removed as well.
  WORD_GRAPH_NODE* next = region.graph_nodes.next_of(&node);
  while (next && !next->incoming.empty()) wordgraph_remove_arc(next->incoming.front(), region);
  while (!node.incoming.empty()) wordgraph_arc_set_target(*node.incoming.front(), next);
  while (!node.outgoing.empty()) wordgraph_remove_arc(node.outgoing.front(), region);
  region.graph_nodes.remove(&node);
  delete &node;
}

int count_groups(const GroupRun& run) {
  int count = 0;
  for ([[maybe_unused]] const CHAR_GROUP* group : run) ++count;
  return count;
}

}  // namespace

WORD_GRAPH_NODE::~WORD_GRAPH_NODE() { wordgraph_arc_list_clear(outgoing); }

void free_wordgraph_nodes(DLIST<WORD_GRAPH_NODE>& nodes) {
  while (WORD_GRAPH_NODE* node = nodes.pop_front()) delete node;
}

WORD_ARC* wordgraph_add_arc(WORD_GRAPH_NODE& first, WORD_GRAPH_NODE& last, WORD_GRAPH_NODE& target, const I2BOX& box,
                            int span) {
  auto* arc = new WORD_ARC;
  arc->box = box;
  arc->start = &first;
  arc->last = &last;
  arc->span = static_cast<uint8_t>(std::min(span, kLargestSpan));
  wordgraph_arc_set_target(*arc, &target);
  // own_arc depends on this order.
  if (span <= 1) {
    first.outgoing.insert_at_front(arc);
  } else {
    first.outgoing.append_at_end(arc);
  }
  return arc;
}

WORD_ARC* wordgraph_find_span_arc(WORD_GRAPH_NODE& node, int level) {
  WORD_ARC* const single = own_arc(node);
  if (!single) return nullptr;
  const WORD_ARC* end = single;
  I2BOX box = node.box;
  int span = 1;
  // own_arc gives no arc for a node without an end group, so there is always one to read here. At
  // level 3, breaks of strength 1, 2 and 3 after nodes A, B and C give an arc over all three.
  while (static_cast<int>(end->last->end_group->space_kind) < level) {
    const WORD_ARC* next = own_arc(*end->target);
    if (!next) break;
    end = next;
    box |= end->last->box;
    ++span;
  }
  if (end == single) return single;
  // An arc made by an earlier call is found again, not doubled.
  for (WORD_ARC* arc : node.outgoing) {
    if (arc->last == end->last) return arc;
  }
  return wordgraph_add_arc(node, *end->last, *end->target, box, span);
}

void wordgraph_remove_arc(WORD_ARC* arc, POLY_REGN& region) {
  // Unlinking and the search for positions need the arc, so it is deleted last.
  wordgraph_arc_set_target(*arc, nullptr);
  arc->start->outgoing.remove(arc);
  std::erase_if(region.word_positions, [arc](const WORD_POSITION& position) { return position.word == arc; });
  delete arc;
}

void wordgraph_node_reindex(WORD_GRAPH_NODE& node, POLY_REGN& region) {
  const GroupRun groups(node.first_group, node.end_group, region.groups);
  node.group_count = static_cast<uint16_t>(count_groups(groups));
  for (const CHAR_GROUP* group : groups) {
    for (CHAR_RESULT* result : group->starting_results) {
      result->group_count = static_cast<uint16_t>(count_groups({*result, region.groups}));
    }
  }
  for (WORD_ARC* arc : node.outgoing) {
    int span = 1;
    // Counts steps up to the last node: from A over B to C the span grows from 1 to 3.
    for (const WORD_GRAPH_NODE* at = &node; at && at != arc->last && span < kLargestSpan;
         at = region.graph_nodes.next_of(at)) {
      ++span;
    }
    arc->span = static_cast<uint8_t>(span);
  }
}

void wordgraph_node_remove(WORD_GRAPH_NODE& node, POLY_REGN& region) {
  if (node.first_group == node.end_group) {
    remove_empty_node(node, region);
    return;
  }
  // The node goes with the last of its groups.
  std::vector<CHAR_GROUP*> groups;
  // Gathered beforehand, since removal changes the list that the run walks.
  for (CHAR_GROUP* group : GroupRun(node.first_group, node.end_group, region.groups)) groups.push_back(group);
  for (CHAR_GROUP* group : groups) group_remove(group, region, 0);
}

}  // namespace tevk
