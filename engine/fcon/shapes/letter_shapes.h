#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Finds slant, face form and shape word of each ring's first letter, and gives them to the others, which look the
/// same.
void measure_letter_shapes(FCON_STATE& state, std::span<const LetterRing> rings);

}  // namespace tevk
