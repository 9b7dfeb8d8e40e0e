#pragma once
#include <optional>

#include "engine/csel/amm/amm_state.h"

namespace tevk {

struct ClassifierInput;

/// The band of x that a character stands in.
struct LetterBand {
  int height = 0;
  float centre = 0;  // pixels below the top of the character's image
};
LetterBand line_band(const CHAR_RESULT& result);

/// Measures a character by the text line that it stands on; nothing when the line isn't known or too far away.
std::unique_ptr<AMM_IMAGE> amm_measure_bl(const ClassifierInput& input);
/// Measures it by the centre of its ink.
std::unique_ptr<AMM_IMAGE> amm_measure_cog(const ClassifierInput& input);

}  // namespace tevk
