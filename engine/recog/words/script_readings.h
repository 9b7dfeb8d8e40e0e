#pragma once
#include "engine/recog/words/word_sources.h"

namespace tevk {

/// Reads a word of a Greek or Cyrillic page in these letters and in Latin ones, and keeps the better readings.
SC_WORD build_choices_in_two_scripts(WORD_ARC& word, POLY_REGN& region, PieceTransitions piece_transitions);

}  // namespace tevk
