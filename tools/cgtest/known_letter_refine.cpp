#include "tools/cgtest/known_letter_tests.h"

namespace tevk {

void known_letter_refine(POLY_REGN&) {}

}  // namespace tevk
