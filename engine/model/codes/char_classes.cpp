/*
 * Sorts a character into four classes at once by looking it up in tables that are worked out on
 * the first call. A row of class_rows decides for spaces, digits and signs, and only what no row
 * lists is tested as a letter. Characters outside the two tables get a few fixed answers, without
 * a number for the letter.
 */
#include "engine/model/codes/char_classes.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr uint8_t kLetterKind = 2;
constexpr CharClasses other_capital{2, 0, 2, kLetterKind};
constexpr CharClasses other_small_letter{3, 0, 3, kLetterKind};

struct ClassOfCharacters {
  std::u16string_view characters;
  CharClasses classes;
};
constexpr ClassOfCharacters class_rows[] = {
    {u" \u00A0", {1, 0, 1, 1}},     {u"0", {13, 0, 4, 0}},    {u"1", {14, 0, 4, 0}},
    {u"23456789", {15, 0, 4, 0}},   {u"'’", {5, 0, 5, 3}},    {u"‘‚‛‹›`´", {5, 0, 5, 0}},
    {u"\"“”„‟«»", {6, 0, 6, 0}},    {u"$¢£¤¥", {8, 0, 8, 0}}, {u"(", {9, 0, 15, 0}},
    {u"[{", {9, 0, 16, 0}},         {u")", {10, 0, 18, 0}},   {u"]}", {10, 0, 22, 0}},
    {u"•‣·■", {12, 0, 11, 0}},      {u"*†‡", {16, 0, 17, 0}}, {u"-‐‑‒–—―", {19, 0, 20, 0}},
    {u".…‥", {20, 0, 21, 0}},       {u",", {21, 0, 19, 0}},   {u":", {22, 0, 23, 0}},
    {u";", {22, 0, 24, 0}},         {u"!", {23, 0, 25, 0}},   {u"?", {23, 0, 26, 0}},
    {u"/\\|¦", {24, 0, 27, 0}},     {u"%‰", {24, 0, 28, 0}},  {u"&", {24, 0, 29, 0}},
    {u"+±×÷=<>~¬", {24, 0, 30, 0}}, {u"#§¶", {24, 0, 31, 0}}, {u"@©®", {24, 0, 32, 0}},
    {u"°²³¹ªº", {24, 0, 33, 0}},    {u"_", {24, 0, 34, 0}},
};

// Letters have the place of their base letter in the alphabet plus 2; these have places of their own after 'z'.
constexpr uint8_t kPlaceOfA = 3;
constexpr std::u16string_view letters_after_z = u"ßæœøäöüåáàâãéèêëíìîïóòôõúùûçñýłąęśżšžč";
// The numbers end at 66, for 'č'; a letter added to the string also raises the count of letter
// classes that the header gives.
static_assert(kPlaceOfA + 26 + letters_after_z.size() == 67);

// A letter with a place of its own is looked up before its base letter is tried: 'É' becomes 'é',
// the thirteenth in letters_after_z, and gets 3 + 26 + 12 = 41, where the base 'e' would give 7. A
// letter that has neither keeps 0.
CharClasses classes_of_letter(char16_t unit) {
  CharClasses classes = ChrUIsUpper(unit) ? other_capital : other_small_letter;
  if (unit == u'i') classes.shape = 17;
  const char16_t small = ChrUConv2Lower(unit);
  const char16_t base = ChrUConv2Lower(U2I(unit).base);
  if (const std::size_t place = letters_after_z.find(small); place != letters_after_z.npos)
    classes.letter = static_cast<uint8_t>(kPlaceOfA + 26 + place);
  else if (base >= u'a' && base <= u'z')
    classes.letter = static_cast<uint8_t>(kPlaceOfA + base - u'a');
  return classes;
}

constexpr char16_t kLatinEnd = 384;
constexpr char16_t kPunctuationStart = 0x2010, kPunctuationEnd = 0x2040;

// The rows come before the letter tests, so that a character such as 'º' keeps the classes of its
// row even if it also counts as a letter.
CharClasses find_classes(char16_t unit) {
  for (const auto& [characters, classes] : class_rows)
    if (characters.find(unit) != characters.npos) return classes;
  return ChrUIsUpper(unit) || ChrUIsLower(unit) ? classes_of_letter(unit) : CharClasses{};
}

template <int Size>
std::array<CharClasses, Size> classes_from(char16_t first) {
  std::array<CharClasses, Size> table;
  for (int i = 0; i < Size; ++i) table[i] = find_classes(static_cast<char16_t>(first + i));
  return table;
}

}  // namespace

CharClasses char_class_lookup(char16_t unit) {
  static const auto latin = classes_from<kLatinEnd>(0);
  static const auto punctuation = classes_from<kPunctuationEnd - kPunctuationStart>(kPunctuationStart);
  if (unit < kLatinEnd) return latin[unit];
  if (unit >= kPunctuationStart && unit < kPunctuationEnd) return punctuation[unit - kPunctuationStart];
  if (unit >= u'\u20A0' && unit < u'\u20D0') return {8, 0, 8, 0};
  // '■' lies beyond both tables, so its row isn't reached through them and its classes are
  // repeated here; change both together.
  if (unit == u'■') return {12, 0, 11, 0};
  return ChrUIsUpper(unit) ? other_capital : ChrUIsLower(unit) ? other_small_letter : CharClasses{};
}

bool is_ambiguous_sign(char16_t unit) {
  constexpr std::u16string_view kSigns = u"IJLfijlrt!()?13'`[]{}<>/\\,-.:;~|+^¡=*#$&@%mMwW";
  return kSigns.find(unit) != kSigns.npos;
}

}  // namespace tevk
