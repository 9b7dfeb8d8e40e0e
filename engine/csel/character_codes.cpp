/*
 * Answers which accents and codes a language uses and joins a base letter and an accent into one
 * engine code. Languages are plain numbers that serve both as an index into `accents_of_language`
 * and as a bit position in the mask from `engine_code_languages`, so both must keep to the same
 * order. The tables are constant and no state is kept, so the calls can come in any order.
 */
#include "engine/csel/character_codes.h"

#include <algorithm>
#include <array>

#include "engine/model/codes/engine_codes.h"

namespace tevk {
namespace {

// The tables hold only views of these arrays, so languages can share one: `danish` serves two of
// them and `cyrillic` three.
constexpr uint16_t french[] = {kAcuteCode, kGraveCode, kDiaeresisCode, kCircumflexCode, kCedillaCode};
constexpr uint16_t german[] = {kDiaeresisCode};
constexpr uint16_t spanish[] = {kAcuteCode, kDiaeresisCode, kTildeCode};
constexpr uint16_t italian[] = {kAcuteCode, kGraveCode};
constexpr uint16_t dutch[] = {kAcuteCode, kDiaeresisCode, kGraveCode};
constexpr uint16_t western[] = {kAcuteCode,   kGraveCode, kDiaeresisCode, kCircumflexCode,
                                kCedillaCode, kTildeCode, kRingCode};
constexpr uint16_t swedish[] = {kAcuteCode, kDiaeresisCode, kRingCode};
constexpr uint16_t danish[] = {kAcuteCode, kRingCode};
constexpr uint16_t greek[] = {kAcuteCode, kDiaeresisCode};
constexpr uint16_t cyrillic[] = {kDiaeresisCode, kBreveCode};
constexpr uint16_t portuguese[] = {kAcuteCode, kGraveCode, kCircumflexCode, kTildeCode, kCedillaCode, kDiaeresisCode};
constexpr uint16_t finnish[] = {kRingCode, kDiaeresisCode};

/// In the order of the engine's languages.
constexpr std::array<std::span<const uint16_t>, kEngineLanguageCount> accents_of_language{{{},
                                                                                           french,
                                                                                           german,
                                                                                           {},
                                                                                           spanish,
                                                                                           italian,
                                                                                           dutch,
                                                                                           western,
                                                                                           swedish,
                                                                                           danish,
                                                                                           danish,
                                                                                           cyrillic,
                                                                                           portuguese,
                                                                                           finnish,
                                                                                           {},
                                                                                           portuguese,
                                                                                           cyrillic,
                                                                                           cyrillic,
                                                                                           greek}};

// These are the places that hold `cyrillic` in the table above; if its order changes, they must
// change with it.
bool is_cyrillic(int language) { return language == 11 || language == 16 || language == 17; }

}  // namespace

// The language's number is the bit to look at: language 4 is told by 0x10.
bool code_in_language(uint16_t code, int language) { return (engine_code_languages(code) >> language & 1) != 0; }

uint16_t compose_accent(uint16_t base, uint16_t accent) {
  // Without an accent the base stays as it is, and i and j already carry their dot. A dot on
  // another letter is searched for like any accent.
  if (accent == 0 || (accent == kDotCode && (base == 'i' || base == 'j'))) return base;
  // All codes are gone through in rising order, so if several have the same parts the lowest wins.
  // A pair that no code is made of gives 0, which callers have to take as a failure.
  for (uint16_t code = 0; code < kEngineCodeCount; ++code) {
    const auto parts = engine_code_parts(code);
    if (parts.base == base && parts.accent == accent) return code;
  }
  return 0;
}

// The index isn't checked: it must be from 0 to `kEngineLanguageCount` - 1. Some languages, such
// as 0 and 3, give an empty span. The span refers to constant data and stays valid.
std::span<const uint16_t> language_accents(int language) { return accents_of_language[language]; }

bool is_accent_mark(uint16_t code, int language) {
  constexpr uint16_t marks[] = {'"',       kDotCode,   kCircumflexCode, kTildeCode, kDiaeresisCode,
                                kRingCode, kAcuteCode, kGraveCode,      236,        kBreveCode,
                                238};
  // The listed marks count in every language, but a hyphen only where `is_cyrillic` holds;
  // elsewhere it is no accent.
  return std::ranges::find(marks, code) != std::end(marks) || (code == '-' && is_cyrillic(language));
}

}  // namespace tevk
