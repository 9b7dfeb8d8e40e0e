#pragma once
// Which characters a language has, and with which accents.
#include <cstdint>
#include <span>

namespace tevk {

// Accents by their codes
constexpr uint16_t kAcuteCode = 234;
constexpr uint16_t kGraveCode = 235;
constexpr uint16_t kCircumflexCode = '^';
constexpr uint16_t kDiaeresisCode = 150;
constexpr uint16_t kCedillaCode = 151;
constexpr uint16_t kRingCode = 152;
constexpr uint16_t kTildeCode = '~';
constexpr uint16_t kBreveCode = 237;
constexpr uint16_t kDotCode = '.';

bool code_in_language(uint16_t code, int language);

/// A letter with its accent; 0 when there is no such code.
uint16_t compose_accent(uint16_t base, uint16_t accent);
/// The accents that the language's letters have.
std::span<const uint16_t> language_accents(int language);
bool is_accent_mark(uint16_t code, int language);

}  // namespace tevk
