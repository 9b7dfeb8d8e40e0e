/*
 * Leaves results, words and regions as they are: all three functions are empty.
 */
#include "engine/recog/classification.h"

namespace tevk {

void reclassify_adaptive_slots(CHAR_RESULT&, int, POLY_REGN&) {}
void refresh_word_adaptive_votes(WORD_ARC&, POLY_REGN&) {}
void rescore_word_results(WORD_ARC&, POLY_REGN&) {}

}  // namespace tevk
