/*
 * Does nothing, so the state keeps the shape values it had.
 */
#include "engine/fcon/letter_shapes.h"

namespace tevk {

void measure_letter_shapes(FCON_STATE&, std::span<const LetterRing>) {}

}  // namespace tevk
