/*
 * Leaves the glyph, the engine state and the recent list as they are.
 */
#include "engine/csel/recent/recent_glyphs.h"

namespace tevk {

void csel_recent_find_zone(CSEL_WORK_RECORD&, CSEL_ENGINE_STATE&) {}
void csel_recent_store(std::vector<CSEL_RECENT>&, std::size_t, const CSEL_WORK_RECORD&) {}

}  // namespace tevk
