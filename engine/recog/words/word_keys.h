#pragma once
// Keys for the model's word trees: what is known of a reading.
#include "engine/chop/tree_key.h"
#include "engine/recog/words/word_sources.h"

namespace tevk {

/// How a reading of a word stands beside the others, for the trees that score it.
TREE_KEY word_model_key(const WORD_CHOICE& reading, const SC_WORD& readings);

/// How likely the chosen word at a place is dirt, by itself and by its better neighbour in the line.
TREE_KEY word_junk_key(const WORD_POS_ARRAY& words, std::size_t place);

}  // namespace tevk
