#pragma once
#include <cstdint>
#include <span>
#include <string_view>

#include "host/text/code_pages.h"

namespace tevk {

/// Languages are numbers from 0 to 124; 0 is English.
constexpr int kLanguageCount = 125;

struct LanguageInfo {
  int number;
  std::string_view name;  // "English"
  std::string_view code;  // "en": names the word list, and the language on a command line
  CodePage code_page;
  std::u16string_view characters;  // that it has besides the English ones; capitals come with their small letters

  bool has(char16_t character) const;  // false for those of English
};

/// Null for a number without a language.
const LanguageInfo* ChrGetLanguageInfo(int number);
/// By name or code, in any case.
const LanguageInfo* find_language(std::string_view name_or_code);

/// Whether one of the languages has a letter that English lacks.
bool ChrLanguagesHave(char16_t letter, std::span<const uint32_t> languages);

/// Whether a character is in the code page of one of the languages.
bool ChrPageIsEnabled(char16_t unit, std::span<const uint32_t> languages);

}  // namespace tevk
