/*
 * Gathers the characters of a code page and gives each its code, the class of its shape and its
 * rough share of text. Characters that look alike in a cell get one class: some marks are joined,
 * look-alikes of two scripts become one letter, and capitals that are just large small letters
 * take the small one's code. From this list come the tables that tell the classifier which answers
 * are active, for the whole page or for one language. A class for plain strokes is added to these
 * tables alone, not to the list.
 */
#include "tools/models/fwx/cell_characters.h"

#include <algorithm>
#include <set>

#include "host/text/characters.h"
#include "tools/models/printing/letter_frequency.h"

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

// Ligatures get codes that no page uses: U+FB00 becomes 256 and the last, U+FB04, 260, just below
// kPlainStroke. For other characters the result is empty if the page lacks them.
std::optional<uint16_t> code_of(char32_t character, CodePage page) {
  if (character >= kFirstLigature) return static_cast<uint16_t>(256 + character - kFirstLigature);
  return ChrConvUnicode2CP(static_cast<char16_t>(character), page);
}

/// Whether the capital is the small letter in large.
bool is_like_small_letter(char16_t letter) {
  constexpr std::u16string_view kLetters = u"COSUVWXZØΚΟΨВГДЖЗИКЛМНОПСТХЦЧШЩЪЫЬЭЮЯЄЅЉЊЏҐ";
  // The base is looked up, so the list needs no accented capitals.
  return ChrUIsUpper(letter) && has(kLetters, U2I(letter).base);
}

bool is_latin(CodePage page) { return page != CodePage::kWindows1251 && page != CodePage::kWindows1253; }

/// Of letters that look alike in two scripts, that of the page's most frequent language stands for both.
char16_t one_of_look_alikes(char16_t letter, CodePage page) {
  constexpr int kEnglish = 0, kGreek = 15, kRussian = 36;
  const int language = is_latin(page) ? kEnglish : page == CodePage::kWindows1253 ? kGreek : kRussian;
  const char16_t other = ChrPageModify2Language(letter, language);
  // Without a code on this page, the look-alike could not name a class, so the letter itself
  // stays.
  return ChrConvUnicode2CP(other, page) ? other : letter;
}

char32_t class_character(char32_t character, CodePage page) {
  constexpr std::u32string_view kLikeComma = U"`‘’";
  constexpr std::u32string_view kLikeHyphen = U"_–—";
  constexpr std::u32string_view kLikeQuotes = U"“”";
  if (has(kLikeComma, character)) return ',';
  if (has(kLikeHyphen, character)) return '-';
  if (has(kLikeQuotes, character)) return '"';
  if (character >= kFirstLigature) return character;
  // The script is settled before the case. If a Latin K becomes a Cyrillic К here, it is then
  // folded into к; the Latin K is not in the list of such capitals and would stay apart.
  const char16_t letter = one_of_look_alikes(static_cast<char16_t>(character), page);
  return is_like_small_letter(letter) ? ChrUConv2Lower(letter) : letter;
}

double share_of_letter(char16_t letter, CodePage page) {
  constexpr double kForeign = 0.2;  // English words among those of another script
  // Languages that share a page have other letters with accents, and more of them than those of the West.
  const bool has_few = page == CodePage::kWindows1252 || page == CodePage::kWindows1254;
  const double accented = has_few ? 3 : 10;
  double share = letter >= 128 && is_latin(page) ? accented : letter_frequency(ChrUConv2Lower(letter));
  if (letter < 128 && !is_latin(page)) share *= kForeign;
  // Capitals get 4% of the small letter's share but at least 0.4: a share of 120 gives 4.8, while
  // an accented letter's 3 would give 0.12 and is raised to 0.4.
  return ChrUIsUpper(letter) ? std::max(0.4, 0.04 * share) : share;
}

double share_of(char32_t character, CodePage page) {
  struct Share {
    std::u32string_view characters;
    double per_thousand;
  };
  constexpr Share kMarks[] = {{U".,", 9}, {U"-'’", 2}, {U"\"“”", 1}, {U"():;?!‘–—/", 1}, {U"&$%", 0.5}};
  // Marks come first, as the later tests would give them 0.03, which is left for rare signs such
  // as #.
  for (const Share& marks : kMarks) {
    if (has(marks.characters, character)) return marks.per_thousand;
  }
  if (character >= kFirstLigature || (character >= '0' && character <= '9')) return 3;
  const auto unit = static_cast<char16_t>(character);
  return ChrUIsAlpha(unit) ? share_of_letter(unit, page) : 0.03;
}

bool is_english(const CellCharacter& known) {
  return known.character < 128 || known.character >= kFirstLigature || has(kPunctuation, known.character) ||
         has(kEnglishSigns, known.character);
}

}  // namespace

// The set drops letters that several languages share. What the page can't encode is left out, so
// the list differs by page even for the same signs.
CellAlphabet::CellAlphabet(CodePage page, std::u16string_view others) {
  std::set<char32_t> characters;
  for (char32_t letter = '!'; letter <= '~'; ++letter) characters.insert(letter);
  for (std::size_t i = 0; i < std::size(kLigatures); ++i) characters.insert(kFirstLigature + static_cast<char32_t>(i));
  characters.insert(kPunctuation.begin(), kPunctuation.end());
  characters.insert(kEnglishSigns.begin(), kEnglishSigns.end());
  characters.insert(kForeignSigns.begin(), kForeignSigns.end());
  for (const char16_t other : others) characters.insert({other, ChrUConv2Upper(other)});
  characters.erase(U'Ÿ');  // no word begins with it, and each class costs the others a little
  for (const char32_t character : characters) {
    const auto code = code_of(character, page);
    if (!code) continue;
    characters_.push_back(
        {character, *code, *code_of(class_character(character, page), page), share_of(character, page)});
  }
  // The set was in Unicode order, which differs from that of the codes.
  std::ranges::sort(characters_, {}, &CellCharacter::code);
}

// Takes the share of one character, not the sum over its class: the comma's class counts 9,
// without the quotes that look like it. A plain stroke counts as l, and a class without a
// character, such as that of cells with no letter, gives 0.
double CellAlphabet::class_share(uint16_t character_class) const {
  const uint16_t code = character_class == kPlainStroke ? 'l' : character_class;
  const auto known = std::ranges::find(characters_, code, &CellCharacter::code);
  return known == characters_.end() ? 0 : known->per_thousand;
}

/// The capital that looks like it.
uint8_t CellAlphabet::capital_of(const CellCharacter& small) const {
  for (const CellCharacter& known : characters_) {
    const auto capital = static_cast<char16_t>(known.character);
    if (known.code < 256 && is_like_small_letter(capital) && ChrUConv2Lower(capital) == small.character)
      return static_cast<uint8_t>(known.code);
  }
  return 0;
}

// Lists all characters of the page whatever is_active says; the test only decides which are marked
// as active.
template <class IsActive>
FWX_CHARACTERS CellAlphabet::characters_where(const IsActive& is_active) const {
  FWX_CHARACTERS characters;
  for (const CellCharacter& known : characters_) {
    FWX_CLASS entry{.code = known.code, .alias = capital_of(known)};
    if (is_active(known)) entry.attributes = kFwxAlwaysActive;
    // Ligatures are spelt out by their place above 256: 258 is fl.
    if (known.code >= 256) entry.variants.push_back({.codes = std::string(kLigatures[known.code - 256])});
    characters.classes.push_back(std::move(entry));
  }
  FWX_CLASS stroke{.code = kPlainStroke, .attributes = kFwxAlwaysActive, .variants = {{.codes = "l"}, {.codes = "I"}}};
  // On a page with Greek letters a plain stroke may be an iota as well.
  for (const CellCharacter& known : characters_)
    if (known.character == U'ι') stroke.variants.push_back({.codes = std::string(1, static_cast<char>(known.code))});
  characters.classes.push_back(std::move(stroke));
  return characters;
}

FWX_CHARACTERS CellAlphabet::all() const {
  FWX_CHARACTERS characters = characters_where([](const CellCharacter&) { return true; });
  // A language without a file has only those of the others that the table of letters gives it.
  for (FWX_CLASS& entry : characters.classes) {
    const auto known = std::ranges::find(characters_, entry.code, &CellCharacter::code);
    // The plain stroke is not in the list, so it isn't found and gets no accent mark.
    if (known != characters_.end() && !is_english(*known)) entry.attributes |= kFwxAccents;
  }
  return characters;
}

FWX_CHARACTERS CellAlphabet::of_language(const LanguageInfo& language) const {
  return characters_where([&](const CellCharacter& known) {
    return is_english(known) || language.has(static_cast<char16_t>(known.character));
  });
}

}  // namespace tevk
