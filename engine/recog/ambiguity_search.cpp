/*
 * Does nothing on any call and keeps no state between calls.
 */
#include "engine/recog/ambiguity_search.h"

namespace tevk {

void ambisrch_build(int32_t) {}
void ambisrch_clear() {}
void ambisrch_word(POLY_REGN&, const WORD_CHOICE&) {}
void ambisrch_line(const WordSpan&) {}

}  // namespace tevk
