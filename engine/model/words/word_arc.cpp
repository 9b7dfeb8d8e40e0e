/*
 * Keeps a word arc linked to its graph and works on what it spans. The arc holds nodes, not
 * groups, so marking and drawing first derive the group run from its start and last node, which
 * must be set. The stamps walk the node list instead, up to the arc's target.
 */
#include <algorithm>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "host/image/image.h"

namespace tevk {
namespace {

/// Calls `visit` for the nodes that the arc spans.
template <class Visit>
void for_spanned_nodes(const WORD_ARC& arc, const DLIST<WORD_GRAPH_NODE>& nodes, Visit visit) {
  // Without a target the walk goes on to the end of the node list.
  for (WORD_GRAPH_NODE* node = arc.start; node && node != arc.target; node = nodes.next_of(node)) visit(*node);
}

}  // namespace

WORD_ARC::~WORD_ARC() { word_list_clear(words); }

GroupRun word_groups(const WORD_ARC& arc, const POLY_REGN& region) {
  return {arc.start->first_group, arc.last->end_group, region.groups};
}

bool has_fixed_pitch(const WORD_ARC& arc) {
  const TEXT_LINE* line = arc.start->text_line;
  return line && line->flags.has(TextLineFlag::fixed_pitch);
}

void wordgraph_arc_list_clear(SLIST<WORD_ARC>& arcs) {
  while (WORD_ARC* arc = arcs.pop_front()) delete arc;
}

void wordgraph_arc_set_target(WORD_ARC& arc, WORD_GRAPH_NODE* target) {
  // Leaves the old list before it joins the new one; the start node's outgoing list still owns the
  // arc.
  if (arc.target) arc.target->incoming.remove(&arc);
  arc.target = target;
  if (target) target->incoming.append_at_end(&arc);
}

int wordgraph_arc_max_node_stamp(const WORD_ARC& arc, const DLIST<WORD_GRAPH_NODE>& nodes) {
  int largest = 0;
  for_spanned_nodes(arc, nodes, [&](const WORD_GRAPH_NODE& node) { largest = std::max<int>(largest, node.stamp); });
  return largest;
}

void wordgraph_arc_set_node_stamp(const WORD_ARC& arc, int stamp, const DLIST<WORD_GRAPH_NODE>& nodes) {
  for_spanned_nodes(arc, nodes, [stamp](WORD_GRAPH_NODE& node) { node.stamp = static_cast<uint16_t>(stamp); });
}

void wordgraph_arc_mark_best_results(const WORD_ARC& arc, const POLY_REGN& region) {
  // Clearing has to come first: done after the marking, it would wipe the new marks too.
  for (const CHAR_GROUP* group : word_groups(arc, region)) {
    for (CHAR_RESULT* result : group->starting_results) result->flags.clear(ResultFlag::reference);
  }
  if (arc.words.empty()) return;
  // Relies on word_rebuild_text having dropped the entries without a result.
  for (const WORD_ENTRY& entry : arc.words.front()->entries) entry.result->flags.set(ResultFlag::reference);
}

PIXELS wordgraph_arc_render(const WORD_ARC& arc, const POLY_REGN& region, I2COORD margin) {
  PIXELS image;
  image.allocate(arc.box.width() + margin.x, arc.box.height() + margin.y, 1);
  for (const CHAR_GROUP* group : word_groups(arc, region)) {
    for (const POLY_STEP* outline : group->outlines) {
      // With a margin of 4, an outline at x 120 in a box that begins at 100 is drawn at 24.
      const I2COORD place = outline->box.top_left() - arc.box.top_left() + margin;
      outline->render_filled(place.x, place.y, image);
    }
  }
  return image;
}

int result_path_perimeter(const CHAR_GROUP* from, const CHAR_GROUP* to) {
  int sum = 0;
  while (from && from != to) {
    const CHAR_RESULT* result = result_list_find_single(from->starting_results);
    if (!result) result = from->starting_results.front();
    if (!result) break;
    sum += result->perimeter;
    from = result->end_group;
  }
  return sum;
}

}  // namespace tevk
