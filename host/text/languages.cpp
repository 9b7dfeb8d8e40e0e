#include "host/text/languages.h"

#include <algorithm>

namespace tevk {
namespace {

constexpr LanguageInfo languages[] = {
    {0, "English", "en", CodePage::kWindows1252},
    {1, "German", "de", CodePage::kWindows1252},
    {2, "French", "fr", CodePage::kWindows1252},
    {3, "Dutch", "nl", CodePage::kWindows1252},
    {4, "Norwegian", "no", CodePage::kWindows1252},
    {5, "Swedish", "sv", CodePage::kWindows1252},
    {6, "Finnish", "fi", CodePage::kWindows1252},
    {7, "Danish", "da", CodePage::kWindows1252},
    {9, "Portuguese", "pt", CodePage::kWindows1252},
    {10, "Spanish", "es", CodePage::kWindows1252},
    {11, "Catalan", "ca", CodePage::kWindows1252},
    {13, "Italian", "it", CodePage::kWindows1252},
    {15, "Greek", "el", CodePage::kWindows1253},
    {16, "Polish", "pl", CodePage::kWindows1250},
    {17, "Czech", "cs", CodePage::kWindows1250},
    {19, "Hungarian", "hu", CodePage::kWindows1250},
    {24, "Turkish", "tr", CodePage::kWindows1254},
    {30, "Serbian", "sr", CodePage::kWindows1251},
    {33, "Bulgarian", "bg", CodePage::kWindows1251},
    {36, "Russian", "ru", CodePage::kWindows1251},
    {45, "Brazilian Portuguese", "pt-BR", CodePage::kWindows1252},
};

bool equal_in_any_case(std::string_view a, std::string_view b) {
  const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
  return std::ranges::equal(a, b, {}, lower, lower);
}

}  // namespace

const LanguageInfo* ChrGetLanguageInfo(int number) {
  const auto language = std::ranges::find(languages, number, &LanguageInfo::number);
  return language == std::end(languages) ? nullptr : &*language;
}

const LanguageInfo* find_language(std::string_view name_or_code) {
  for (const LanguageInfo& language : languages) {
    if (equal_in_any_case(language.name, name_or_code) || equal_in_any_case(language.code, name_or_code))
      return &language;
  }
  return nullptr;
}

bool ChrPageIsEnabled(char16_t unit, std::span<const uint32_t> languages) {
  return std::ranges::any_of(languages, [unit](uint32_t number) {
    const LanguageInfo* language = ChrGetLanguageInfo(static_cast<int>(number));
    return !language || ChrConvUnicode2CP(unit, language->code_page).has_value();
  });
}

}  // namespace tevk
