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
};

/// Null for a number without a language.
const LanguageInfo* ChrGetLanguageInfo(int number);
/// By name or code, in any case.
const LanguageInfo* find_language(std::string_view name_or_code);

/// Whether a character is in the code page of one of the languages.
bool ChrPageIsEnabled(char16_t unit, std::span<const uint32_t> languages);

}  // namespace tevk
