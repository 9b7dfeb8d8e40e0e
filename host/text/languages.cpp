/*
 * Keeps a fixed table of languages and answers from it which language a number, name or code
 * stands for, and which characters a language adds to English. The two questions about a set of
 * languages look up one number after another and stop at the first yes; an empty set gives no. The
 * table never changes, so pointers to its entries stay good and calls need no order.
 */
#include "host/text/languages.h"

#include <algorithm>

#include "host/text/characters.h"

namespace tevk {
namespace {

// The numbers have gaps, 14 for one, so an entry's index isn't its number. Letters stand here in
// their small form, which is what `has` falls back on for a capital; Turkish lists İ as well.
constexpr LanguageInfo languages[] = {
    {0, "English", "en", CodePage::kWindows1252, u"é"},
    {1, "German", "de", CodePage::kWindows1252, u"äéöüß«»°"},
    {2, "French", "fr", CodePage::kWindows1252, u"àâæçèéêëîïôùûüÿœ«»°"},
    {3, "Dutch", "nl", CodePage::kWindows1252, u"áèéêëíïóöúü°"},
    {4, "Norwegian", "no", CodePage::kWindows1252, u"åæéòóôø«»°"},
    {5, "Swedish", "sv", CodePage::kWindows1252, u"äåéöü»°"},
    {6, "Finnish", "fi", CodePage::kWindows1252, u"äåöšž»°"},
    {7, "Danish", "da", CodePage::kWindows1252, u"åæéø«»°"},
    {8, "Icelandic", "is", CodePage::kWindows1252, u"áæðéíóöúýþ«»°"},
    {9, "Portuguese", "pt", CodePage::kWindows1252, u"àáâãçéêíóôõúü«»°"},
    {10, "Spanish", "es", CodePage::kWindows1252, u"áéíñóúü¡¿«»°"},
    {11, "Catalan", "ca", CodePage::kWindows1252, u"àçèéíïñòóúü«»°"},
    {12, "Basque", "eu", CodePage::kWindows1252, u"çñü«»°"},
    {13, "Italian", "it", CodePage::kWindows1252, u"àèéìíîòóùú«»°"},
    {15, "Greek", "el", CodePage::kWindows1253, u"αβγδεζηθικλμνξοπρςστυφχψωϊϋΐΰάέήίόύώ«»°"},
    {16, "Polish", "pl", CodePage::kWindows1250, u"ąćęłńóśźż«»°"},
    {17, "Czech", "cs", CodePage::kWindows1250, u"áčďéěíňóřšťúůýž«»°"},
    {18, "Slovak", "sk", CodePage::kWindows1250, u"áäčďéíĺľňóôŕšťúýž«»°"},
    {19, "Hungarian", "hu", CodePage::kWindows1250, u"áéíóöőúüű«»°"},
    {20, "Slovenian", "sl", CodePage::kWindows1250, u"ćčđšž«»°"},
    {21, "Croatian", "hr", CodePage::kWindows1250, u"ćčđšž«»°"},
    {22, "Romanian", "ro", CodePage::kWindows1250, u"ăâîșț«»°"},
    {23, "Albanian", "sq", CodePage::kWindows1250, u"çë«»°"},
    {24, "Turkish", "tr", CodePage::kWindows1254, u"âçğıİîöşûü«»°"},
    {25, "Estonian", "et", CodePage::kWindows1257, u"äõöüšž«»°"},
    {26, "Latvian", "lv", CodePage::kWindows1257, u"āčēģīķļņšūž«»°"},
    {27, "Lithuanian", "lt", CodePage::kWindows1257, u"ąčęėįšųūž«»°"},
    {30, "Serbian", "sr", CodePage::kWindows1251, u"абвгдђежзијклљмнњопрстћуфхцчџш«»°№"},
    {31, "Macedonian", "mk", CodePage::kWindows1251, u"абвгдѓежзѕијклљмнњопрстќуфхцчџш«»°№"},
    {33, "Bulgarian", "bg", CodePage::kWindows1251, u"абвгдежзийклмнопрстуфхцчшщъьюя«»°№"},
    {34, "Belarusian", "be", CodePage::kWindows1251, u"абвгдеёжзійклмнопрстуўфхцчшыьэюя«»°№"},
    {35, "Ukrainian", "uk", CodePage::kWindows1251, u"абвгґдеєжзиіїйклмнопрстуфхцчшщьюя«»°№"},
    {36, "Russian", "ru", CodePage::kWindows1251, u"абвгдеёжзийклмнопрстуфхцчшщъыьэюя«»°№"},
    {39, "Afrikaans", "af", CodePage::kWindows1252, u"áèéêëîïíóôöúû°"},
    {40, "Irish", "ga", CodePage::kWindows1252, u"áéíóú°"},
    {41, "Galician", "gl", CodePage::kWindows1252, u"áéíñóúüï¡¿«»°"},
    {45, "Brazilian Portuguese", "pt-BR", CodePage::kWindows1252, u"àáâãçéêíóôõúü«»°"},
    {52, "Indonesian", "id", CodePage::kWindows1252, u"é°"},
};

// Folds A to Z alone, whatever the locale, and on both sides, so "PT-br" matches "pt-BR". Other
// bytes have to be equal as they are.
bool equal_in_any_case(std::string_view a, std::string_view b) {
  const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
  return std::ranges::equal(a, b, {}, lower, lower);
}

}  // namespace

// Tries the character as it stands, then its small form: É is found through é. Signs in the list,
// such as «, count too.
bool LanguageInfo::has(char16_t character) const {
  return characters.find(character) != characters.npos || characters.find(ChrUConv2Lower(character)) != characters.npos;
}

// Negative numbers and gaps in the table come out as null, so callers have to check.
const LanguageInfo* ChrGetLanguageInfo(int number) {
  const auto language = std::ranges::find(languages, number, &LanguageInfo::number);
  return language == std::end(languages) ? nullptr : &*language;
}

// Only a whole name or code matches: "pt" gives number 9, "pt-br" number 45.
const LanguageInfo* find_language(std::string_view name_or_code) {
  for (const LanguageInfo& language : languages) {
    if (equal_in_any_case(language.name, name_or_code) || equal_in_any_case(language.code, name_or_code))
      return &language;
  }
  return nullptr;
}

// A number without a language adds nothing here, unlike in `ChrPageIsEnabled`.
bool ChrLanguagesHave(char16_t letter, std::span<const uint32_t> languages) {
  return std::ranges::any_of(languages, [letter](uint32_t number) {
    const LanguageInfo* language = ChrGetLanguageInfo(static_cast<int>(number));
    return language && language->has(letter);
  });
}

bool ChrPageIsEnabled(char16_t unit, std::span<const uint32_t> languages) {
  return std::ranges::any_of(languages, [unit](uint32_t number) {
    const LanguageInfo* language = ChrGetLanguageInfo(static_cast<int>(number));
    // Without a language there is no code page to ask, so one unknown number in the set lets any
    // character pass.
    return !language || ChrConvUnicode2CP(unit, language->code_page).has_value();
  });
}

}  // namespace tevk
