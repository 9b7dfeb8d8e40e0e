#pragma once
// Matches a glyph with the classes that its zones and its place on the line suggest.
#include <span>

#include "engine/csel/csel_state.h"

namespace tevk {

/// Tries all classes, the likeliest first, until one surely matches.
void classify_by_libsets(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state);
/// The same once more, with the classes that the glyph's size had ruled out.
void match_all_libsets(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state);
/// Tries these alone. Those that come near become candidates.
void match_class_set(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state, std::span<const uint8_t> classes);

}  // namespace tevk
