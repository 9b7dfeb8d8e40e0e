/*
 * Leaves results, words and regions untouched; add_combined_choice answers null, so a caller can't
 * count on getting a choice.
 */
#include "engine/recog/choice_combination.h"

namespace tevk {

void recognize_piece(CHAR_RESULT&, int, POLY_REGN&, const WORD_ARC*) {}
void combine_result_choices(CHAR_RESULT&, int, int, POLY_REGN&) {}
CHOICE* add_combined_choice(const CHOICE&, CHAR_RESULT&, POLY_REGN&) { return nullptr; }
void prune_line_words(WORD_ARC&, POLY_REGN&) {}
void recombine_word_choices(WORD_ARC&, POLY_REGN&) {}

}  // namespace tevk
