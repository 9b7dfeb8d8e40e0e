#pragma once
// The tables of the language in use.
#include "engine/csel/csel_state.h"

namespace tevk {

/// Loads them, unless they are loaded already. False when a file is missing or doesn't hold together.
bool csem_init(int language);
void csel_release_tables();

/// The tables for a kind of text.
void csel_bind_tables(CSEL_ENGINE_STATE& state);

/// What a reference in a table points to; empty past the end of its block.
std::span<const CSEL_PROTOTYPE> csel_prototypes(CSEL_PLACE place, int count);
std::span<const CSEL_LIMITS> csel_limits(CSEL_PLACE place, int count);

/// Of a code's glyphs.
CSEL_ASPECTS csel_aspect_range(uint16_t code, CselContent content);

}  // namespace tevk
