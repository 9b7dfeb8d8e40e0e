#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Writes the slant to the word and its letters.
void set_word_slant(GALLEY& galley, int word, SlantState slant);
/// Makes the word upright when its stems say so.
void word_upright_from_stems(GALLEY& galley, int word);

}  // namespace tevk
