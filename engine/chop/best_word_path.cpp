/*
 * Answers an empty array, whatever nodes and region it gets.
 */
#include "engine/chop/best_word_path.h"

namespace tevk {

WORD_POS_ARRAY best_word_path(WORD_GRAPH_NODE*, WORD_GRAPH_NODE*, POLY_REGN&) { return {}; }

}  // namespace tevk
