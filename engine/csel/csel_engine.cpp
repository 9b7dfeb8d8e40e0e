#include "engine/csel/csel_engine.h"

namespace tevk {

CSEL_FEATURES csel_extract_features(CSEL_GLYPH&) { return {}; }
CSEL_LIST csel_recognise_glyph(const CSEL_GLYPH&, const CSEL_FEATURES&, const CHAR_RESULT*) { return {}; }
int csel_score_class(uint16_t, const CSEL_GLYPH&, const CSEL_FEATURES&) { return kNoMatch; }

}  // namespace tevk
