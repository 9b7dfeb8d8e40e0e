#pragma once
// Engine codes by language and look: what may stand for what.
#include <cstdint>
#include <span>
#include <vector>

#include "engine/csel/csel_types.h"

namespace tevk {

bool code_in_language(uint16_t code, int language, CselContent content);

/// The code and those that look like it.
std::vector<uint16_t> similar_chars_of(uint16_t code);
/// Those of them that the language uses.
std::vector<uint16_t> similar_chars_in_set(uint16_t code, int language, CselContent content);
/// Which lines the tops and bottoms of these may lie on, as bits of LineFit.
uint16_t accent_classes_of_similars(uint16_t code, int language, CselContent content);

/// A letter with its accent; 0 when there is no such code.
uint16_t compose_accent(uint16_t base, uint16_t accent);
/// The accents that the language's letters have.
std::span<const uint16_t> language_accents(int language);
bool is_accent_mark(uint16_t code, int language);

}  // namespace tevk
