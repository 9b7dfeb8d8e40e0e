#pragma once
// The table classifier itself.
#include "engine/csel/csel_state.h"

namespace tevk {

class CHAR_RESULT;

CSEL_ENGINE_STATE& csel_state();

/// Loads the tables of a language; false when a file is missing.
bool csel_zone_setup(CSEL_ENGINE_STATE& state, int language, int resolution, CselContent content);
void csel_state_free(CSEL_ENGINE_STATE& state);

/// Fills in the glyph's own features as well.
CSEL_FEATURES csel_extract_features(CSEL_GLYPH& glyph);
/// The result may tell whether small or large marks fit its line.
CSEL_LIST csel_recognise_glyph(const CSEL_GLYPH& glyph, const CSEL_FEATURES& features, const CHAR_RESULT* result);
/// The distance of one code; kNoMatch when the language hasn't got it.
int csel_score_class(uint16_t code, const CSEL_GLYPH& glyph, const CSEL_FEATURES& features);

}  // namespace tevk
