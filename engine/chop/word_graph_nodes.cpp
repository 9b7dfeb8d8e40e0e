/*
 * Adds no arcs and leaves nodes unchanged; a search for an arc answers the first outgoing one,
 * whatever number is given.
 */
#include "engine/chop/word_graph.h"

#include "engine/model/word.h"

namespace tevk {

WORD_ARC* wordgraph_add_arc(WORD_GRAPH_NODE&, WORD_GRAPH_NODE&, WORD_GRAPH_NODE&, const I2BOX&, int) { return nullptr; }
WORD_ARC* wordgraph_find_span_arc(WORD_GRAPH_NODE& node, int) { return node.outgoing.front(); }
void wordgraph_node_reindex(WORD_GRAPH_NODE&, POLY_REGN&) {}
void wordgraph_node_remove(WORD_GRAPH_NODE&, POLY_REGN&) {}

}  // namespace tevk
