#pragma once
// How words were cut into characters: above each group a stack of boxes, one for each result that begins there.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
class WORD_ARC;

/// Draws a word when the channel "WORD" shows its place.
void debug_show_word(const WORD_ARC& word, const POLY_REGN& region);
/// Draws all words that lie in the box that the developer looks at, each over as many groups as fit into it.
void debug_show_words_in_focus(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
