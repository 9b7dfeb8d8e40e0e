#pragma once
// Adds the other reading wherever characters are often taken for others, as "rn" for "m".
#include <cstdint>

#include "engine/recog/search/word_span.h"

namespace tevk {

class WORD_CHOICE;

/// Sets up what is often misread in a language.
void ambisrch_build(int32_t language);
void ambisrch_clear();

/// From each character of the reading on.
void ambisrch_word(POLY_REGN& region, const WORD_CHOICE& reading);
/// From every result of the span on.
void ambisrch_line(const WordSpan& span);

}  // namespace tevk
