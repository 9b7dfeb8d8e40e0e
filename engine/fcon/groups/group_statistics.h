#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Measures the font of some letters: size, face, slant, and the forms of telling characters.
FONT_GROUP collect_group_statistics(FCON_STATE& state, const LetterRing& letters);

}  // namespace tevk
