/*
 * Keeps no entries: reset and store do nothing, and each lookup answers false.
 */
#include "engine/csel/recent/recent_glyphs.h"

namespace tevk {

void csel_quick_reset() {}
bool csel_quick_lookup(CSEL_WORK_RECORD&, const CSEL_ENGINE_STATE&) { return false; }
void csel_quick_store(const CSEL_WORK_RECORD&, const CSEL_ENGINE_STATE&) {}

}  // namespace tevk
