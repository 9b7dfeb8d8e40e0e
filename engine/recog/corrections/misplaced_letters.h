#pragma once
// Figures and capitals that stand where small letters belong, as in "off1c1als" and "yOu".

namespace tevk {

class WORD_CHOICE;

/// Takes the small letters with which the dictionaries have the word; false when they have none or several.
bool correct_misplaced_letters(WORD_CHOICE& reading);

}  // namespace tevk
