#pragma once
namespace tevk {

class POLY_REGN;
class WORD_ARC;

/// Finishes a word and learns from it, unless a last search finds better readings. `level` tells how many readings from
/// dictionaries it may find without that. Whether the word is finished.
bool Declare_word_done(WORD_ARC& word, POLY_REGN& region, int level);

}  // namespace tevk
