#pragma once
namespace tevk {

class POLY_REGN;
class WORD_ARC;

/// Finishes a word, unless a last search finds better readings. `level` tells how many readings from dictionaries it
/// may find without that. Whether the word is finished.
bool Declare_word_done(WORD_ARC& word, POLY_REGN& region, int level);

/// To be called for each word that was finished, in the order of the text, while nobody works on its neighbours:
/// decides a lone 'I' or '1' by the word that follows, and learns from the word.
void learn_from_done_word(WORD_ARC& word, POLY_REGN& region);

}  // namespace tevk
