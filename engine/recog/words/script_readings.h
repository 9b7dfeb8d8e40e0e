#pragma once
#include "engine/recog/words/word_sources.h"

namespace tevk {

/// Reads a word of a Russian page in Cyrillic letters and in Latin ones, and keeps the readings of the script that
/// more of its letters belong to.
SC_WORD build_choices_in_two_scripts(WORD_ARC& word, POLY_REGN& region, PieceTransitions piece_transitions);

}  // namespace tevk
