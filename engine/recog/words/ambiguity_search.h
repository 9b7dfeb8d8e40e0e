#pragma once
// Adds the other reading wherever characters are often taken for others, as "rn" for "m".
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine/recog/search/word_span.h"

namespace tevk {

class CHAR_RESULT;
class CHOICE;
class WORD_CHOICE;

/// Sets up what is often misread in a language.
void ambisrch_build(int32_t language);
void ambisrch_clear();

/// What such a text is often printed as.
std::span<const std::u16string> usual_originals(std::u16string_view read);
/// Lets a result stand for what the classifiers don't see in it.
CHOICE* add_unseen_choice(CHAR_RESULT& result, std::u16string_view codes);

/// From each character of the reading on.
void ambisrch_word(POLY_REGN& region, const WORD_CHOICE& reading);
/// From every result of the span on.
void ambisrch_line(const WordSpan& span);

}  // namespace tevk
