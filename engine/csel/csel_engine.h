#pragma once
// The table classifier itself.
#include "engine/csel/csel_state.h"

namespace tevk {

class CHAR_RESULT;

/// What the glyph's pixels tell, to be kept with them.
CSEL_NOTES csel_read_pixels(const CSEL_GLYPH& glyph, const CselLanguage& tables);
/// Fills in the glyph's discriminant class as well.
CSEL_FEATURES csel_extract_features(CSEL_GLYPH& glyph, const CselLanguage& tables);
/// The result may tell whether small or large marks fit its line.
CSEL_LIST csel_recognise_glyph(const CSEL_GLYPH& glyph, const CSEL_FEATURES& features, const CHAR_RESULT* result,
                               CSEL_ENGINE_STATE& state);
/// The distance from a code's prototypes, in 64ths and below 0 for a sure match; kNoMatch when none is near.
int csel_score_class(uint16_t code, const CSEL_FEATURES& features, const CSEL_ENGINE_STATE& state);

}  // namespace tevk
