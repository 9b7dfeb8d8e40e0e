#pragma once
// Which characters a language has, and with which accents.
#include <cstdint>
#include <span>

namespace tevk {

bool code_in_language(uint16_t code, int language);

/// A letter with its accent; 0 when there is no such code.
uint16_t compose_accent(uint16_t base, uint16_t accent);
/// The accents that the language's letters have.
std::span<const uint16_t> language_accents(int language);
bool is_accent_mark(uint16_t code, int language);

}  // namespace tevk
