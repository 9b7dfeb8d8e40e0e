#pragma once

namespace tevk {

class POLY_REGN;
class WORD_ARC;

/// Teaches the adaptive classifiers what a finished word holds.
void learn_from_word(WORD_ARC& word, POLY_REGN& region);

}  // namespace tevk
