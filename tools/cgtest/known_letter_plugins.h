#pragma once
// Reads and cuts characters where a box file says that they are.
#include <string>

namespace tevk {

class CHAR_RESULT;

/// Enters a classifier and a chopper that know the letters of the page's box file.
void plug_in_known_letters();

/// What the letter at a piece's place reads as; the split code for a part of a letter, the reject code for nothing.
std::u16string known_letter_codes(CHAR_RESULT& piece);

}  // namespace tevk
