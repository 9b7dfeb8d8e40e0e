#pragma once

namespace tevk {

/// How many of a thousand letters of running text are this small one, roughly; 0 for accented Latin ones.
double letter_frequency(char16_t small_letter);

}  // namespace tevk
