/*
 * Answers questions about a code from one table that is made on the first call. The code page
 * gives a code its character, from which kind and parts follow; ligatures, rings of look-alikes
 * and languages are then laid over that. The way back, from a character to its code, goes through
 * the code page alone and not through the table.
 */
#include "engine/model/codes/engine_codes.h"

#include <algorithm>
#include <array>
#include <span>
#include <string>

#include "data/code_lists.h"
#include "host/text/characters.h"
#include "host/text/code_pages.h"

namespace tevk {
namespace {

static_assert(std::size(engine_code_list::languages) == kEngineLanguageCount);

constexpr std::u16string_view kQuotationMarks = u"\"“”„‚‘’«»‹›";

struct StandingAccent {
  char accent;
  uint16_t code;
};
// The engine's codes for the accents that U2I tells. What hangs below c, s and t in the West is a cedilla, 151.
constexpr StandingAccent standing_accents[] = {{'\'', 234}, {'`', 235}, {'^', u'^'}, {'~', u'~'}, {':', 150},
                                               {'"', u'"'}, {'o', 152}, {'v', 238},  {'(', 237},  {'*', u'.'},
                                               {'-', 236},  {',', 99},  {';', 99}};
constexpr std::u16string_view kWithCedilla = u"çÇşŞţŢ";
constexpr uint16_t kCedillaCode = 151;
constexpr std::u16string_view kStruckLetters = u"øØđĐłŁħĦŧŦ";
// Pairs with kStruckLetters by position: 'Ł' is the sixth there and finds 'L' here, so both
// strings must keep the same order and length.
constexpr std::u16string_view kStruckBases = u"oOdDlLhHtT";

struct EngineCharacter {
  std::u16string text{kRejectEngineCode};
  uint16_t kind = 0;
  EngineCodeParts parts{};
  uint16_t next_similar = 0;
  uint32_t languages = 0;
};
using EngineCharacters = std::array<EngineCharacter, kEngineCodeCount>;

uint16_t kind_of(char16_t unit) {
  if (ChrUIsDigit(unit)) return kDigitCode;
  if (ChrUIsUpper(unit)) return kUpperCode;
  if (ChrUIsLower(unit)) return kLowerCode;
  if (kQuotationMarks.find(unit) != kQuotationMarks.npos) return kSignCode | kQuoteCode;
  return ChrUIsPunct(unit) || ChrUIsMisc(unit) ? kSignCode : 0;
}

EngineCodeParts parts_of(uint16_t code, char16_t unit) {
  if (const auto struck = kStruckLetters.find(unit); struck != kStruckLetters.npos) return {kStruckBases[struck], u'/'};
  const auto [base, accent] = U2I(unit);
  const uint16_t base_code = engine_code_of(base);
  if (accent == ' ' || base_code == kRejectEngineCode) return {code, 0};
  // Tested before standing_accents is searched, where ',' and ';' stand for 99 instead.
  if (kWithCedilla.find(unit) != kWithCedilla.npos) return {base_code, kCedillaCode};
  // The row found is used as it is, so an accent that U2I can give needs one in standing_accents.
  return {base_code, std::ranges::find(standing_accents, accent, &StandingAccent::accent)->code};
}

void add_language(EngineCharacters& table, uint32_t languages, std::u16string_view characters) {
  for (const char16_t unit : characters) {
    table[engine_code_of(unit)].languages |= languages;
    // A capital without a code is passed over, or the bits would land on the entry of the reject
    // code.
    if (const uint16_t capital = engine_code_of(ChrUConv2Upper(unit)); capital != kRejectEngineCode)
      table[capital].languages |= languages;
  }
}

// The last character points back to the first. A code has only one link, so a later ring that
// names it again replaces the earlier one.
void link_ring(EngineCharacters& table, std::u16string_view ring) {
  for (std::size_t i = 0; i < ring.size(); ++i)
    table[engine_code_of(ring[i])].next_similar = engine_code_of(ring[(i + 1) % ring.size()]);
}

// Nothing called from here may read the table through engine_character, whose static is still
// being initialized at this point; engine_code_of can be used because it asks the code page.
EngineCharacters make_characters() {
  EngineCharacters table;
  for (uint16_t code = 0; code < kEngineCodeCount; ++code) {
    EngineCharacter& character = table[code];
    if (const auto unit = ChrConvCP2Unicode(code, CodePage::kEngine)) character.text = *unit;
    character.kind = kind_of(character.text[0]);
    character.parts = parts_of(code, character.text[0]);
    character.next_similar = code;
  }
  constexpr uint32_t every_language = (1u << kEngineLanguageCount) - 1;
  // This must follow the loop above, which would otherwise overwrite the text and kind of the
  // ligatures.
  for (const auto& [code, letters] : engine_code_list::ligatures) {
    table[code].text = letters;
    table[code].kind = kind_of(letters[0]);
    if (letters[0] == u'f') table[code].languages = every_language;
  }
  for (const std::u16string_view ring : engine_code_list::look_alikes) link_ring(table, ring);
  // The braces make a string of two characters, the unit and its capital, so that each leads to
  // the other.
  for (const char16_t unit : engine_code_list::same_in_both_cases)
    link_ring(table, std::u16string{unit, ChrUConv2Upper(unit)});

  for (char16_t unit = u'!'; unit <= u'~'; ++unit)
    if (unit != u'|') table[unit].languages = every_language;
  add_language(table, every_language, engine_code_list::signs_of_every_language);
  for (int i = 0; i < kEngineLanguageCount; ++i)
    add_language(table, 1u << i, engine_code_list::languages[i].characters);
  return table;
}

// Codes from 479 up read the entry of the reject code.
const EngineCharacter& engine_character(uint16_t code) {
  static const EngineCharacters characters = make_characters();
  return characters[code < kEngineCodeCount ? code : kRejectEngineCode];
}

}  // namespace

std::u16string_view engine_code_text(uint16_t code) { return engine_character(code).text; }

uint16_t engine_code_of(char16_t unit) {
  return ChrConvUnicode2CP(unit, CodePage::kEngine).value_or(kRejectEngineCode);
}

uint16_t engine_code_kind(uint16_t code) { return engine_character(code).kind; }
EngineCodeParts engine_code_parts(uint16_t code) { return engine_character(code).parts; }
// A code beyond the table is its own next; going through engine_character would give the next of
// the reject code.
uint16_t engine_code_next_similar(uint16_t code) {
  return code < kEngineCodeCount ? engine_character(code).next_similar : code;
}
std::string_view engine_language_name(int language) { return std::span(engine_code_list::languages)[language].name; }
uint32_t engine_code_languages(uint16_t code) { return engine_character(code).languages; }

}  // namespace tevk
