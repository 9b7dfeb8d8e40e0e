#pragma once
// Words in the viewer.
#include "engine/face/viewer/view.h"

namespace tevk {

enum class DictionaryClass : uint8_t;

/// Where a reading is known from.
std::string_view dictionary_name(DictionaryClass dictionary);

/// The readings that were chosen, below their words.
void draw_chosen_words(View& view, const POLY_REGN& region);
/// A node of the word graph: its box, the space behind it, and the readings of the words that begin there.
void draw_word_node(View& view, const WORD_GRAPH_NODE& node);

}  // namespace tevk
