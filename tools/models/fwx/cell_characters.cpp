#include "tools/models/fwx/cell_characters.h"

#include <algorithm>
#include <cctype>

#include "host/text/code_pages.h"

namespace tevk {
namespace {

constexpr char32_t kFirstLigature = 0xFB00;
constexpr std::string_view kLigatures[] = {"ff", "fi", "fl", "ffi", "ffl"};
constexpr std::u32string_view kPunctuation = U"‘’“”–—";
constexpr std::u32string_view kEnglishSigns = U"£§©";
constexpr std::u32string_view kForeignSigns = U"¡¿«»°Œœ";

template <class Letter>
constexpr bool has(std::basic_string_view<Letter> letters, char32_t character) {
  return letters.find(static_cast<Letter>(character)) != letters.npos;
}

constexpr bool is_accented_capital(int code) { return code >= 0xC0 && code <= 0xDE; }

uint16_t code_of(char32_t character) {
  if (character >= kFirstLigature) return static_cast<uint16_t>(256 + character - kFirstLigature);
  return ChrConvUnicode2CP(static_cast<char16_t>(character), CodePage::kWindows1252).value_or(0);
}

uint16_t class_of(char32_t character) {
  constexpr std::u32string_view kLikeComma = U"`‘’";
  constexpr std::u32string_view kLikeHyphen = U"_–—";
  constexpr std::u32string_view kLikeQuotes = U"“”";
  constexpr std::u32string_view kLikeSmallLetter = U"COSUVWXZÇÒÓÔÕÖØÙÚÛÜ";
  if (has(kLikeComma, character)) return ',';
  if (has(kLikeHyphen, character)) return '-';
  if (has(kLikeQuotes, character)) return '"';
  const uint16_t code = code_of(character);
  return has(kLikeSmallLetter, character) ? code + 32 : code;
}

double share_of_letter(char letter) {
  constexpr std::string_view kLetters = "etaoinsrhldcumfpgwybvkxjqz";
  constexpr double kShares[] = {100, 72, 65, 61, 57, 57, 52, 51, 48, 33,  32,  24, 22,
                                20,  17, 16, 16, 15, 14, 12, 8,  6,  1.5, 1.2, 1,  0.8};
  return kShares[kLetters.find(letter)];
}

double share_of(char32_t character) {
  if (character < 128) {
    const int letter = static_cast<int>(character);
    if (std::islower(letter)) return share_of_letter(static_cast<char>(letter));
    if (std::isupper(letter)) return std::max(0.4, 0.04 * share_of_letter(static_cast<char>(std::tolower(letter))));
    if (std::isdigit(letter)) return 3;
  }
  struct Share {
    std::u32string_view characters;
    double per_thousand;
  };
  constexpr Share kMarks[] = {{U".,", 9}, {U"-'’", 2}, {U"\"“”", 1}, {U"():;?!‘–—/", 1}, {U"&$%", 0.5}};
  for (const Share& marks : kMarks) {
    if (has(marks.characters, character)) return marks.per_thousand;
  }
  if (character == U'Œ' || is_accented_capital(static_cast<int>(character))) return 0.4;
  return character >= 0xDF ? 3 : 0.03;
}

std::vector<CellCharacter> known_characters() {
  std::u32string characters;
  for (char32_t letter = '!'; letter <= '~'; ++letter) characters += letter;
  for (std::size_t i = 0; i < std::size(kLigatures); ++i) characters += kFirstLigature + static_cast<char32_t>(i);
  characters.append(kPunctuation).append(kEnglishSigns).append(kForeignSigns);
  for (char32_t letter = U'À'; letter <= U'ÿ'; ++letter) {
    if (letter != U'×' && letter != U'÷') characters += letter;
  }
  std::vector<CellCharacter> known;
  for (const char32_t character : characters) {
    known.push_back({character, code_of(character), class_of(character), share_of(character)});
  }
  std::ranges::sort(known, {}, &CellCharacter::code);
  return known;
}

bool is_english(const CellCharacter& known) {
  return known.character < 128 || known.character >= kFirstLigature || has(kPunctuation, known.character) ||
         has(kEnglishSigns, known.character);
}

/// The capital that looks like it.
uint8_t capital_of(uint16_t code) {
  for (const CellCharacter& known : cell_characters()) {
    if (known.character_class == code && known.code + 32 == code) return static_cast<uint8_t>(known.code);
  }
  return 0;
}

template <class IsActive>
FWX_CHARACTERS characters_where(const IsActive& is_active) {
  FWX_CHARACTERS characters;
  for (const CellCharacter& known : cell_characters()) {
    FWX_CLASS entry{.code = known.code, .alias = capital_of(known.code)};
    if (is_active(known)) entry.attributes = kFwxAlwaysActive;
    if (known.code >= 256) entry.variants.push_back({.codes = std::string(kLigatures[known.code - 256])});
    characters.classes.push_back(std::move(entry));
  }
  characters.classes.push_back(
      {.code = kPlainStroke, .attributes = kFwxAlwaysActive, .variants = {{.codes = "l"}, {.codes = "I"}}});
  return characters;
}

}  // namespace

const std::vector<CellCharacter>& cell_characters() {
  static const std::vector<CellCharacter> known = known_characters();
  return known;
}

double class_share(uint16_t character_class) {
  const uint16_t code = character_class == kPlainStroke ? 'l' : character_class;
  const auto known = std::ranges::find(cell_characters(), code, &CellCharacter::code);
  return known == cell_characters().end() ? 0 : known->per_thousand;
}

FWX_CHARACTERS all_characters() {
  return characters_where([](const CellCharacter&) { return true; });
}

FWX_CHARACTERS language_characters(std::u16string_view letters) {
  return characters_where(
      [letters](const CellCharacter& known) { return is_english(known) || has(letters, known.character); });
}

}  // namespace tevk
