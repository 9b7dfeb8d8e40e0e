#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// One of the telling characters, as some letters of a font show it. Their heights were halved so often to be counted.
TELLING_CHARACTER measure_character(const GALLEY& galley, const LetterRing& letters, char character, int halvings);

/// Sums of the fields that the shape words of strokes and commas have.
using ShapeSums = std::array<int, 5>;
void shape_word_add(uint16_t shape_word, ShapeSums& sums);
uint16_t shape_word_mean(const ShapeSums& sums, int count);

}  // namespace tevk
