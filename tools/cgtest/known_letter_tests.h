#pragma once
// Reads and cuts characters where a reference says that they are.
#include <string>

#include "host/base/geometry.h"

namespace tevk {

class CHAR_RESULT;
class POLY_REGN;

/// Enters a classifier and a chopper that know the letters of the page's box file.
void plug_in_known_letters();

enum class LetterMatch { none, part, same };
/// Whether a piece of the image is a known letter or a part of it.
LetterMatch known_letter_match(const I2BOX& piece, const I2BOX& letter);
/// What the letter at a piece's place reads as; the split code for a part of a letter, the reject code for nothing.
std::u16string known_letter_codes(CHAR_RESULT& piece);

/// Cuts the region's text as the reference has it where that reads better.
void known_letter_refine(POLY_REGN& region);

}  // namespace tevk
