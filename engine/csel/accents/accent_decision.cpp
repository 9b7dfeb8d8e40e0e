#include "engine/csel/accents/accent_analysis.h"

namespace tevk {

uint8_t csel_accents_of(uint16_t, int) { return 0; }
uint8_t csel_mark_accents(int) { return 0; }
uint8_t csel_choose_accent(const CSEL_GLYPH&, uint8_t, bool) { return 0; }
void csel_apply_accent(CSEL_LIST&, int, uint16_t, uint8_t) {}
void csel_add_mark(CSEL_LIST&, uint8_t) {}

}  // namespace tevk
