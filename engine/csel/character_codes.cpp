#include "engine/csel/character_codes.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "engine/model/codes/engine_codes.h"
#include "engine/model/groups/line_fit_tables.h"

namespace tevk {
namespace {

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

constexpr uint16_t french[] = {kAcuteCode, kGraveCode, kDiaeresisCode, kCircumflexCode, kCedillaCode};
constexpr uint16_t german[] = {kDiaeresisCode};
constexpr uint16_t spanish[] = {kAcuteCode, kDiaeresisCode, kTildeCode};
constexpr uint16_t italian[] = {kAcuteCode, kGraveCode};
constexpr uint16_t dutch[] = {kAcuteCode, kDiaeresisCode, kGraveCode};
constexpr uint16_t western[] = {kAcuteCode,   kGraveCode, kDiaeresisCode, kCircumflexCode,
                                kCedillaCode, kTildeCode, kRingCode};
constexpr uint16_t swedish[] = {kAcuteCode, kDiaeresisCode, kRingCode};
constexpr uint16_t danish[] = {kAcuteCode, kRingCode};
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
                                                                                           cyrillic}};

bool is_cyrillic(int language) { return language == 11 || language == 16 || language == 17; }

/// What numbers are written with; some languages add letters.
bool is_numeric(uint16_t code, int language) {
  if (engine_code_kind(code) & kDigitCode) return true;
  const std::string_view name = engine_language_name(language);
  const std::string_view letters = name == "frn" ? "F" : name == "grm" ? "DM" : "";
  auto has = [&](std::string_view characters) {
    return code < 128 && characters.find(static_cast<char>(code)) != characters.npos;
  };
  return has("$%()+,-./") || has(letters);
}

}  // namespace

bool code_in_language(uint16_t code, int language, CselContent content) {
  if (!(engine_code_languages(code) >> language & 1)) return false;
  switch (content) {
    case CselContent::general:
      return true;
    case CselContent::numeric:
      return is_numeric(code, language);
    case CselContent::alphabetic:
      return engine_code_kind(code) & (kLowerCode | kUpperCode) || code == ',' || code == '.';
  }
  return false;
}

std::vector<uint16_t> similar_chars_of(uint16_t code) {
  std::vector<uint16_t> similar{code};
  while ((code = engine_code_next_similar(code)) != similar[0]) similar.push_back(code);
  return similar;
}

std::vector<uint16_t> similar_chars_in_set(uint16_t code, int language, CselContent content) {
  std::vector<uint16_t> similar = similar_chars_of(code);
  std::erase_if(similar, [&](uint16_t other) { return !code_in_language(other, language, content); });
  return similar;
}

uint16_t accent_classes_of_similars(uint16_t code, int language, CselContent content) {
  uint16_t lines = line_fit_of_code(code);
  for (const uint16_t similar : similar_chars_in_set(code, language, content)) lines |= line_fit_of_code(similar);
  return lines;
}

uint16_t compose_accent(uint16_t base, uint16_t accent) {
  if (accent == 0 || (accent == kDotCode && (base == 'i' || base == 'j'))) return base;
  for (uint16_t code = 0; code < kEngineCodeCount; ++code) {
    const auto parts = engine_code_parts(code);
    if (parts.base == base && parts.accent == accent) return code;
  }
  return 0;
}

std::span<const uint16_t> language_accents(int language) { return accents_of_language[language]; }

bool is_accent_mark(uint16_t code, int language) {
  constexpr uint16_t marks[] = {'"',       kDotCode,   kCircumflexCode, kTildeCode, kDiaeresisCode,
                                kRingCode, kAcuteCode, kGraveCode,      236,        kBreveCode,
                                238};
  return std::ranges::find(marks, code) != std::end(marks) || (code == '-' && is_cyrillic(language));
}

}  // namespace tevk
