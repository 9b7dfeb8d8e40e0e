/*
 * Frees graph nodes: each clears its outgoing arcs as it goes, and the list ends up empty.
 */
#include "engine/chop/word_graph.h"

#include "engine/model/word.h"

namespace tevk {

WORD_GRAPH_NODE::~WORD_GRAPH_NODE() { wordgraph_arc_list_clear(outgoing); }

void free_wordgraph_nodes(DLIST<WORD_GRAPH_NODE>& nodes) {
  while (WORD_GRAPH_NODE* node = nodes.pop_front()) delete node;
}

}  // namespace tevk
