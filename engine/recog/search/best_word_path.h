#pragma once
#include "engine/model/words/word_graph.h"

namespace tevk {

/// The words from one node of the region up to another that score best together, each with its first reading. Words of
/// the dictionary count for more, the more so for each break that they reach over. Parts that have no readings are left
/// out. A lone 'I' or '1' may change its reading with the word behind it.
WORD_POS_ARRAY best_word_path(WORD_GRAPH_NODE* first, WORD_GRAPH_NODE* last, POLY_REGN& region);

}  // namespace tevk
