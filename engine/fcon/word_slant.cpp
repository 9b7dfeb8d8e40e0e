#include "engine/fcon/words.h"

namespace tevk {

void set_word_slant(GALLEY&, int, SlantState) {}
void word_upright_from_stems(GALLEY&, int) {}

}  // namespace tevk
