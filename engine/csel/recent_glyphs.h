#pragma once
// Glyphs of a zone repeat. With `csel_quick_cache`, what was decided for one of the same shape is asked before the
// tables are.
#include "engine/csel/csel_state.h"

namespace tevk {

/// A bit for each dark part of the glyph, of twelve.
uint16_t csel_quick_key(const GlyphZones& zones);

/// Whether it decided on the glyph, or proposed something. If not, it may still tell the likeliest class.
bool csel_quick_lookup(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state);
/// Remembers what was answered after a search.
void csel_quick_store(const CSEL_WORK_RECORD& work, const CSEL_LIST& answer, CSEL_ENGINE_STATE& state);

/// Decides by a prototype that matched lately.
void csel_recent_find_zone(CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state);
/// Remembers the prototype that decided on the glyph in front of the others.
void csel_recent_store(const CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state);

/// A small capital that matched lately, 0 for none.
uint16_t csel_recent_find(const CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state);
void csel_recent_store_capital(const CSEL_WORK_RECORD& work, uint16_t code, const CSEL_PROTOTYPE& matched,
                               int16_t threshold, CSEL_ENGINE_STATE& state);

}  // namespace tevk
