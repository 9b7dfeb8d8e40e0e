#pragma once
// The word graph over a region's character groups: nodes are the runs of groups between two spaces, arcs are the
// words that may be read over one or more of them.
#include <cstdint>
#include <vector>

#include "engine/model/groups/char_group.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
class TEXT_LINE;
class WORD_ARC;
class WORD_CHOICE;

/// How far the word loop has come with an arc.
struct WORD_STATE {
  uint8_t action = 0;   // 1 improve the top choice, 2 re-rank, 3 verify it, 4 try wildcards, 5 declare done
  uint8_t level = 0;    // failed actions
  uint8_t phase = 0;    // 3 when the word is done
  uint8_t repeats = 0;  // successful runs of the action
};

/// A word of a region's chosen path with the reading taken for it.
struct WORD_POSITION {
  WORD_ARC* word = nullptr;
  WORD_CHOICE* choice = nullptr;
};
using WORD_POS_ARRAY = std::vector<WORD_POSITION>;

/// The groups from `first_group` up to the space group `end_group`. A region's last node has none.
class WORD_GRAPH_NODE : public DLIST_PTR {
 public:
  WORD_GRAPH_NODE() = default;
  WORD_GRAPH_NODE(const WORD_GRAPH_NODE&) = delete;
  ~WORD_GRAPH_NODE();

  SLIST<WORD_ARC> outgoing;   // owned; the arc over this node alone comes first
  ISLIST<WORD_ARC> incoming;  // the words that end just before this node
  I2BOX box;
  double path_score = 0;         // of the best path up to here
  WORD_ARC* path_arc = nullptr;  // the last word of that path
  CHAR_GROUP* first_group = nullptr;
  CHAR_GROUP* end_group = nullptr;
  uint16_t group_count = 0;
  uint16_t stamp = 0;
  TEXT_LINE* text_line = nullptr;
  uint32_t font = 0;                        // number in the page's font table
  BreakKind break_kind = BreakKind::thick;  // of the end group
};

void free_wordgraph_nodes(DLIST<WORD_GRAPH_NODE>& nodes);

/// Makes an arc from `first` over `last` to the node behind it and links it into the graph.
WORD_ARC* wordgraph_add_arc(WORD_GRAPH_NODE& first, WORD_GRAPH_NODE& last, WORD_GRAPH_NODE& target, const I2BOX& box,
                            int span);
/// The arc from the node over every following break weaker than `level` (1..3); made when there is none.
WORD_ARC* wordgraph_find_span_arc(WORD_GRAPH_NODE& node, int level);
/// Frees a word, also one that was chosen.
void wordgraph_remove_arc(WORD_ARC* arc, POLY_REGN& region);
/// Counts the node's groups, its results' groups and its arcs' nodes anew.
void wordgraph_node_reindex(WORD_GRAPH_NODE& node, POLY_REGN& region);
/// Takes the node out of the region; a node that still has groups loses them first.
void wordgraph_node_remove(WORD_GRAPH_NODE& node, POLY_REGN& region);

}  // namespace tevk
