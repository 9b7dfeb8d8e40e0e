/*
 * Answers what a UTF-16 unit is from one table that is built at compile time out of short lists of
 * ranges, case pairs, accents and look-alikes. Each test or conversion is a lookup there, and a
 * unit that no list names has an empty entry. U2I() takes a letter apart through the table, while
 * qI2U() searches the accent rows to put it together again. The language and size functions work
 * on the bare letter first and bring the accent back in afterwards.
 */
#include "host/text/characters.h"

#include <array>
#include <string_view>

#include "host/text/languages.h"

namespace tevk {
namespace {

// Single bits, so that one test can ask for several classes, as kLetter does. The table gives a
// unit no more than one of them.
enum CharacterClass : uint8_t { kUpper = 1, kLower = 2, kOtherLetter = 4, kDigit = 8, kPunctuation = 16, kSign = 32 };
constexpr uint8_t kLetter = kUpper | kLower | kOtherLetter;

// The defaults describe a unit that is nothing: no class, no other case, no accent, no look-alike.
struct Character {
  char16_t other_case = 0;  // 0 when there is none
  char16_t base = 0;        // 0 when it carries no accent
  char accent = ' ';
  uint8_t classes = 0;
  // Letters of other scripts that look the same, 0 when there is none.
  char16_t latin = 0;
  char16_t greek = 0;
  char16_t cyrillic = 0;
};

struct ClassRange {
  char16_t first, last;
  uint8_t classes;
};
// Coarse classes that later steps of make_characters() refine: Ơ lies in the range of other
// letters, but becomes a capital through the case pairs.
constexpr ClassRange class_ranges[] = {
    {u'0', u'9', kDigit},
    {u'\u0180', u'\u024F', kOtherLetter},
    {u'\u2010', u'\u2027', kPunctuation},
    {u'\u2030', u'\u205E', kPunctuation},
    {u'\u2070', u'\u2BFF', kSign},
    {u'\uFB00', u'\uFB06', kLower},
};

struct ListedClass {
  std::u16string_view characters;
  uint8_t classes;
};
constexpr ListedClass listed_classes[] = {
    {u"!\"#%&'()*,-./:;?@[\\]_{}¡§«¶·»¿\u037E\u0387", kPunctuation},
    {u"$+<=>^`|~¢£¤¥¦¨©¬®¯°±´¸×÷¹²³¼½¾ˆˇˉˊˋ˘˙˚˛˜˝\u0384\u0385⁄", kSign},
    {u"ßĸŉſƒµΐΰςı", kLower},
    {u"İ", kUpper},
    {u"ªº", kOtherLetter},
};

/// Capitals whose small letters stand `distance` further on.
struct CaseRange {
  char16_t first, last;
  int distance;
};
// Ÿ is 376 and ÿ is 255, hence -121. The ranges leave gaps where the distance leads elsewhere:
// between Ρ and Σ lies an unused code, and 32 further on stands the final ς.
constexpr CaseRange case_ranges[] = {
    {u'A', u'Z', 32}, {u'À', u'Ö', 32}, {u'Ø', u'Þ', 32}, {u'Ÿ', u'Ÿ', -121}, {u'Ά', u'Ά', 38}, {u'Έ', u'Ί', 37},
    {u'Ό', u'Ό', 64}, {u'Ύ', u'Ώ', 63}, {u'Α', u'Ρ', 32}, {u'Σ', u'Ϋ', 32},   {u'Ѐ', u'Џ', 80}, {u'А', u'Я', 32},
};
/// Ranges in which each capital is followed by its small letter.
constexpr std::pair<char16_t, char16_t> case_pairs[] = {
    {u'Ā', u'į'}, {u'Ĳ', u'ķ'}, {u'Ĺ', u'ň'},  {u'Ŋ', u'ŷ'}, {u'Ź', u'ž'}, {u'Ơ', u'ơ'},
    {u'Ư', u'ư'}, {u'Ǎ', u'ǜ'}, {u'Ǟ', u'ǯ'},  {u'Ǹ', u'ȟ'}, {u'Ȣ', u'ȳ'}, {u'Ѡ', u'ҁ'},
    {u'Ҋ', u'ҿ'}, {u'Ӂ', u'ӎ'}, {u'Ӑ', u'ԯ'}, {u'Ḁ', u'ẕ'}, {u'Ạ', u'ỿ'},
};
/// Letters that have another case, but aren't the other case of that letter.
constexpr std::pair<char16_t, char16_t> one_way_cases[] = {{u'ı', u'I'}, {u'ſ', u'S'}, {u'ς', u'Σ'}, {u'İ', u'i'}};

// The strings run in parallel: bases[i] with the accent is accented[i].
struct Accents {
  char accent;
  std::u16string_view bases, accented;
};
// Where two letters share base and accent, the first is the one that the two are put together to.
constexpr Accents accents[] = {
    {'\'', u"AaCcEeGgIiLlNnOoRrSsUuYyZzÆæØøWwΑαΕεΗηΙιΟοΥυΩωГгКк",
     u"ÁáĆćÉéǴǵÍíĹĺŃńÓóŔŕŚśÚúÝýŹźǼǽǾǿẂẃΆάΈέΉήΊίΌόΎύΏώЃѓЌќ"},
    {'`', u"AaEeIiNnOoUuWwYyЕеИи", u"ÀàÈèÌìǸǹÒòÙùẀẁỲỳЀѐЍѝ"},
    {'^', u"AaCcEeGgHhIiJjOoSsUuWwYy", u"ÂâĈĉÊêĜĝĤĥÎîĴĵÔôŜŝÛûŴŵŶŷ"},
    {'~', u"AaIiNnOoUu", u"ÃãĨĩÑñÕõŨũ"},
    {':', u"AaEeIiOoUuYyWwΙιΥυЕеІі", u"ÄäËëÏïÖöÜüŸÿẄẅΪϊΫϋЁёЇї"},
    {'"', u"OoUu", u"ŐőŰű"},
    {'o', u"AaUu", u"ÅåŮů"},
    {'v', u"CcDdEeLlNnRrSsTtZzAaGgHhIiKkOoUuj", u"ČčĎďĚěĽľŇňŘřŠšŤťŽžǍǎǦǧȞȟǏǐǨǩǑǒǓǔǰ"},
    {'(', u"AaEeGgIiOoUuИиУу", u"ĂăĔĕĞğĬĭŎŏŬŭЙйЎў"},
    {'*', u"CcEeGgIZzAaOo", u"ĊċĖėĠġİŻżȦȧȮȯ"},
    {'-', u"AaEeIiOoUuYyÆæ", u"ĀāĒēĪīŌōŪūȲȳǢǣ"},
    {',', u"AaCcEeGIiKkLlNnRrSsTtUuOoSsTt", u"ĄąÇçĘęĢĮįĶķĻļŅņŖŗŞşŢţŲųǪǫȘșȚț"},
    {';', u"ιυg", u"ΐΰģ"},
};

// `latin` and `other` match by index. The member pointer tells which field of the Latin letter's
// entry a row fills, so one loop serves both scripts.
struct LookAlikes {
  std::u16string_view latin, other;
  char16_t Character::* script;  // of the others
};
constexpr LookAlikes look_alikes[] = {
    {u"ABEZHIKMNOPTYXopvu", u"ΑΒΕΖΗΙΚΜΝΟΡΤΥΧορνυ", &Character::greek},
    {u"AaBCcEeHKMOoPpTXxYyIiJjSs", u"АаВСсЕеНКМОоРрТХхУуІіЈјЅѕ", &Character::cyrillic},
};

// One page for each 256 units that hold anything; all others share the empty page 0.
constexpr int kPageCount = 21;
// The high byte of a unit picks the page, the low byte the entry: Ж is U+0416, so page_of[4] is 5
// and the entry is 0x16.
struct CharacterTable {
  std::array<uint8_t, 256> page_of{};
  std::array<std::array<Character, 256>, kPageCount> pages{};

  // Write only to units whose page is listed in make_characters(). Others would land in the shared
  // page and change what all unlisted units are.
  constexpr Character& operator[](char16_t unit) { return pages[page_of[unit >> 8]][unit & 0xFF]; }
  constexpr const Character& operator[](char16_t unit) const { return pages[page_of[unit >> 8]][unit & 0xFF]; }

  constexpr void link_cases(char16_t upper, char16_t lower) {
    (*this)[upper].classes = kUpper;
    (*this)[upper].other_case = lower;
    (*this)[lower].classes = kLower;
    (*this)[lower].other_case = upper;
  }
};

// The order matters, since later steps overwrite the classes of earlier ones: ranges, single
// characters, then cases.
constexpr CharacterTable make_characters() {
  CharacterTable table;
  // Counting starts behind the empty page: 6 pages for 0x00 to 0x05, 1 for 0x1E, 12 for 0x20 to
  // 0x2B and 1 for 0xFB make 21 with it, which is kPageCount. A further page without a higher
  // count doesn't compile.
  int pages = 1;
  for (int page = 0; page < 256; ++page)
    if (page <= 0x05 || page == 0x1E || (page >= 0x20 && page <= 0x2B) || page == 0xFB) table.page_of[page] = pages++;

  for (const ClassRange& range : class_ranges)
    for (int unit = range.first; unit <= range.last; ++unit) table[unit].classes = range.classes;
  // Overrides the ranges: the fraction slash U+2044 lies among the punctuation, but becomes a
  // sign.
  for (const ListedClass& listed : listed_classes)
    for (const char16_t unit : listed.characters) table[unit].classes = listed.classes;
  for (const CaseRange& range : case_ranges)
    for (int unit = range.first; unit <= range.last; ++unit) table.link_cases(unit, unit + range.distance);
  for (const auto& [first, last] : case_pairs)
    for (int unit = first; unit < last; unit += 2) table.link_cases(unit, unit + 1);
  for (const auto& [letter, other] : one_way_cases) table[letter].other_case = other;

  for (const Accents& row : accents) {
    for (std::size_t i = 0; i < row.accented.size(); ++i) {
      table[row.accented[i]].base = row.bases[i];
      table[row.accented[i]].accent = row.accent;
    }
  }
  for (const auto& [latin, other, script] : look_alikes) {
    for (std::size_t i = 0; i < latin.size(); ++i) {
      table[latin[i]].*script = other[i];
      // Scripts are linked through Latin: a Greek or Cyrillic letter knows its Latin twin, but not
      // the one in the other script.
      table[other[i]].latin = latin[i];
    }
  }
  return table;
}
constexpr CharacterTable characters = make_characters();

bool is(char16_t unit, uint8_t classes) { return (characters[unit].classes & classes) != 0; }

}  // namespace

bool ChrUIsAlpha(char16_t unit) { return is(unit, kLetter); }
bool ChrUIsUpper(char16_t unit) { return is(unit, kUpper); }
bool ChrUIsLower(char16_t unit) { return is(unit, kLower); }
bool ChrUIsDigit(char16_t unit) { return is(unit, kDigit); }
bool ChrUIsAlNum(char16_t unit) { return is(unit, kLetter | kDigit); }
bool ChrUIsPunct(char16_t unit) { return is(unit, kPunctuation); }
bool ChrUIsMisc(char16_t unit) { return is(unit, kSign); }

char16_t ChrUConv2Upper(char16_t unit) {
  const Character& character = characters[unit];
  // other_case leads both ways, so the class must be tested, or capitals would turn small. Small
  // letters without a capital in the table, such as ß, come back unchanged.
  return character.classes == kLower && character.other_case ? character.other_case : unit;
}
char16_t ChrUConv2Lower(char16_t unit) {
  const Character& character = characters[unit];
  return character.classes == kUpper && character.other_case ? character.other_case : unit;
}

AccentedCharacter U2I(char16_t unit) {
  const Character& character = characters[unit];
  return character.base ? AccentedCharacter{character.base, character.accent} : AccentedCharacter{unit, ' '};
}

// An accent without a row, or a base that its row lacks, gives 0.
char16_t qI2U(AccentedCharacter character) {
  if (character.accent == ' ') return character.base;
  for (const Accents& row : accents) {
    if (row.accent != character.accent) continue;
    // Finds the first match: S with a comma gives Ş, although U2I() takes both Ş and Ș apart into
    // that pair.
    const std::size_t i = row.bases.find(character.base);
    return i == row.bases.npos ? 0 : row.accented[i];
  }
  return 0;
}

// Swaps the bare letter and puts the accent back on. For a language with the Cyrillic Е, the Latin
// Ë becomes E and ':', then Е and ':', then Ё.
char16_t ChrPageModify2Language(char16_t unit, int language) {
  const auto has = [language](char16_t letter) {
    const LanguageInfo* info = ChrGetLanguageInfo(language);
    // An unknown language has no letters, so only the step back to Latin can apply.
    return info && info->has(letter);
  };
  const auto [base, accent] = U2I(unit);
  const Character& letter = characters[base];
  char16_t look_alike = base;
  // A letter that the language has itself is not turned into Latin.
  if (letter.latin && !has(base)) look_alike = letter.latin;
  if (letter.greek && has(letter.greek)) look_alike = letter.greek;
  if (letter.cyrillic && has(letter.cyrillic)) look_alike = letter.cyrillic;
  const char16_t changed = qI2U({look_alike, accent});
  // Where the new letter can't carry the accent, the unit stays as it was: there is no Cyrillic А
  // with a circumflex in the rows.
  return changed ? changed : unit;
}

std::optional<uint8_t> ChrUSizeAttrib(char16_t unit) {
  constexpr uint8_t tall = kSizeBody | kSizeAscender;
  constexpr uint8_t descending = kSizeBody | kSizeBelowBase | kSizeDescender;
  constexpr struct {
    std::u16string_view characters;
    uint8_t size;
  } sizes[] = {
      {u"gpqyηρφχψуфр", descending},
      {u"bdfhijkltßþðłđћђβδζθλξб!?&%#+", tall},
      {u"QJЦЩ()[]{}/\\|@$§", tall | descending},
      {u",.„‚_", kSizeBelowBase},
      {u"'\"`^*‘’“”°", kSizeAscender},
      {u":", kSizeBody},
      {u";", kSizeBody | kSizeBelowBase},
  };
  const auto [base, accent] = U2I(unit);
  // A first guess from the class, which the rows below replace for letters that differ from it.
  // They list bare letters, because the accent is added at the end.
  uint8_t size = ChrUIsUpper(base) || ChrUIsDigit(base) ? tall : ChrUIsLower(base) ? uint8_t{kSizeBody} : uint8_t{0};
  for (const auto& row : sizes)
    if (row.characters.find(base) != row.characters.npos) size = row.size;
  if (size == 0) return {};

  // An accent adds parts: é is 4 + 8 = 12, É is 12 + 16 = 28. Below the line, ç is 4 + 2 = 6,
  // while Ç gets all of `descending` and is 12 | 7 = 15.
  const bool upper = ChrUIsUpper(base);
  if (accent == ',' || accent == '.')
    size |= upper ? descending : uint8_t{kSizeBelowBase};
  else if (accent != ' ')
    size |= upper ? kSizeAboveCapitals : kSizeAscender;
  return size;
}

bool ChrUIsAlphabeticScript(char16_t unit) {
  struct Range {
    char16_t first, last;
  };
  // Right to left, Indic and its neighbours; Hangul and African syllables; Chinese, Japanese, Korean; their forms.
  constexpr Range others[] = {{0x0590, 0x109F}, {0x1100, 0x1DFF}, {0x2E80, 0xFAFF}, {0xFB1D, 0xFFEF}};
  // Whatever lies outside the ranges counts as alphabetic, signs and digits included. The Latin
  // ligatures from U+FB00 fall into the gap before the last range, whereas surrogates lie inside
  // the third.
  for (const Range& range : others)
    if (unit >= range.first && unit <= range.last) return false;
  return true;
}

}  // namespace tevk
