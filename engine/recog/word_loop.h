#pragma once
namespace tevk {

class POLY_REGN;
class WORD_ARC;

/// One turn at a word: improves its reading until it is good enough, or stops getting better. `first_phase` tells that
/// the last turn found nothing to repair.
void Recognize_word(WORD_ARC& word, POLY_REGN& region, bool first_phase);

/// Finishes a word and learns from it, unless a last search finds better readings. `level` tells how many readings from
/// dictionaries it may find without that. Whether the word is finished.
bool Declare_word_done(WORD_ARC& word, POLY_REGN& region, int level);

}  // namespace tevk
