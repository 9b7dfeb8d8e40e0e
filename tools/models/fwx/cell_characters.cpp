#include "tools/models/fwx/cell_characters.h"

#include <algorithm>
#include <cctype>

#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr char32_t kFirstLigature = 0xFB00;
constexpr std::string_view kLigatures[] = {"ff", "fi", "fl", "ffi", "ffl"};
constexpr std::u32string_view kPunctuation = U"‘’“”–—";
constexpr std::u32string_view kEnglishSigns = U"£§©";
constexpr std::u32string_view kForeignSigns = U"¡¿«»°";

template <class Letter>
constexpr bool has(std::basic_string_view<Letter> letters, char32_t character) {
  return letters.find(static_cast<Letter>(character)) != letters.npos;
}

std::optional<uint16_t> code_of(char32_t character, CodePage page) {
  if (character >= kFirstLigature) return static_cast<uint16_t>(256 + character - kFirstLigature);
  return ChrConvUnicode2CP(static_cast<char16_t>(character), page);
}

/// Whether the capital is the small letter in large.
bool is_like_small_letter(char16_t letter) {
  constexpr std::u16string_view kLetters = u"COSUVWXZØ";
  return ChrUIsUpper(letter) && has(kLetters, U2I(letter).base);
}

char32_t class_character(char32_t character) {
  constexpr std::u32string_view kLikeComma = U"`‘’";
  constexpr std::u32string_view kLikeHyphen = U"_–—";
  constexpr std::u32string_view kLikeQuotes = U"“”";
  if (has(kLikeComma, character)) return ',';
  if (has(kLikeHyphen, character)) return '-';
  if (has(kLikeQuotes, character)) return '"';
  const auto unit = static_cast<char16_t>(character);
  return is_like_small_letter(unit) ? ChrUConv2Lower(unit) : character;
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
  if (character >= kFirstLigature) return 3;
  const auto unit = static_cast<char16_t>(character);
  return ChrUIsUpper(unit) ? 0.4 : ChrUIsAlpha(unit) ? 3 : 0.03;
}

bool is_english(const CellCharacter& known) {
  return known.character < 128 || known.character >= kFirstLigature || has(kPunctuation, known.character) ||
         has(kEnglishSigns, known.character);
}

}  // namespace

CellAlphabet::CellAlphabet(CodePage page, std::u16string_view letters) {
  std::u32string characters;
  for (char32_t letter = '!'; letter <= '~'; ++letter) characters += letter;
  for (std::size_t i = 0; i < std::size(kLigatures); ++i) characters += kFirstLigature + static_cast<char32_t>(i);
  characters.append(kPunctuation).append(kEnglishSigns).append(kForeignSigns);
  characters.append(letters.begin(), letters.end());
  for (const char32_t character : characters) {
    const auto code = code_of(character, page);
    if (!code) continue;
    characters_.push_back({character, *code, *code_of(class_character(character), page), share_of(character)});
  }
  std::ranges::sort(characters_, {}, &CellCharacter::code);
}

double CellAlphabet::class_share(uint16_t character_class) const {
  const uint16_t code = character_class == kPlainStroke ? 'l' : character_class;
  const auto known = std::ranges::find(characters_, code, &CellCharacter::code);
  return known == characters_.end() ? 0 : known->per_thousand;
}

/// The capital that looks like it.
uint8_t CellAlphabet::capital_of(uint16_t code) const {
  for (const CellCharacter& known : characters_) {
    if (known.character_class == code && known.code != code && is_like_small_letter(known.character))
      return static_cast<uint8_t>(known.code);
  }
  return 0;
}

template <class IsActive>
FWX_CHARACTERS CellAlphabet::characters_where(const IsActive& is_active) const {
  FWX_CHARACTERS characters;
  for (const CellCharacter& known : characters_) {
    FWX_CLASS entry{.code = known.code, .alias = capital_of(known.code)};
    if (is_active(known)) entry.attributes = kFwxAlwaysActive;
    if (known.code >= 256) entry.variants.push_back({.codes = std::string(kLigatures[known.code - 256])});
    characters.classes.push_back(std::move(entry));
  }
  characters.classes.push_back(
      {.code = kPlainStroke, .attributes = kFwxAlwaysActive, .variants = {{.codes = "l"}, {.codes = "I"}}});
  return characters;
}

FWX_CHARACTERS CellAlphabet::all() const {
  return characters_where([](const CellCharacter&) { return true; });
}

FWX_CHARACTERS CellAlphabet::of_language(std::u16string_view letters) const {
  return characters_where(
      [letters](const CellCharacter& known) { return is_english(known) || has(letters, known.character); });
}

}  // namespace tevk
