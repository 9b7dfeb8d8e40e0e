/*
 * Returns at once, leaving the word's readings and flags unchanged.
 */
#include "engine/recog/word_loop.h"

namespace tevk {

void Recognize_word(WORD_ARC&, POLY_REGN&, bool) {}

}  // namespace tevk
