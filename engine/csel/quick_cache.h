#pragma once
// Glyphs repeat: what was decided for one of the same shape is asked before the tables.
#include "engine/csel/csel_state.h"

namespace tevk {

void csel_quick_reset();
/// Whether the classes were searched for such a glyph before: then the glyph has what was found.
bool csel_quick_lookup(CSEL_WORK_RECORD& work);
/// Remembers what the search found for the glyph that was looked up last.
void csel_quick_store(const CSEL_WORK_RECORD& work);

}  // namespace tevk
