#pragma once
#include "engine/model/words/word_graph.h"

namespace tevk {

/// The words from one node up to another that score best together, each with its first reading.
WORD_POS_ARRAY best_word_path(WORD_GRAPH_NODE* first, WORD_GRAPH_NODE* last, POLY_REGN& region);

}  // namespace tevk
