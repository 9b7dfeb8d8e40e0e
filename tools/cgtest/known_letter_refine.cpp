#include "tools/cgtest/known_letters.h"

namespace tevk {

void known_letter_refine(POLY_REGN&) {}

}  // namespace tevk
