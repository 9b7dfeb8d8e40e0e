/*
 * Gives plug_in_known_letters an empty body, so calling it changes nothing.
 */
#include "tools/cgtest/known_letter_tests.h"

namespace tevk {

void plug_in_known_letters() {}

}  // namespace tevk
