/*
 * Checks what is known of characters: their classes, cases, accents, look-alikes in other scripts
 * and sizes. The functions work on single UTF-16 units, and the samples come mostly from the
 * Latin, Greek and Cyrillic scripts. Some literals look the same but have different codes, so they
 * can't be retyped by eye.
 */
#include "host/text/characters.h"

#include <gtest/gtest.h>

#include <string_view>

namespace tevk {
namespace {

// Punctuation, misc and letters or digits shut each other out. ª is a letter that is neither upper
// nor lower case.
TEST(Characters, ClassesCoverTheScriptsOfEurope) {
  for (const char16_t unit : std::u16string_view(u"AZÀÞŁŸŽΆΩЁЯЂẀ")) EXPECT_TRUE(ChrUIsUpper(unit)) << int{unit};
  for (const char16_t unit : std::u16string_view(u"azßàþłÿžıάςωёяђẁﬁ")) EXPECT_TRUE(ChrUIsLower(unit)) << int{unit};
  for (const char16_t unit : std::u16string_view(u"!\"'()-./:;?«»„“”‘’–—…•¡¿§"))
    EXPECT_TRUE(ChrUIsPunct(unit) && !ChrUIsMisc(unit) && !ChrUIsAlNum(unit)) << int{unit};
  for (const char16_t unit : std::u16string_view(u"$+<=>|~£€©×½²°™■"))
    EXPECT_TRUE(ChrUIsMisc(unit) && !ChrUIsPunct(unit) && !ChrUIsAlNum(unit)) << int{unit};
  EXPECT_TRUE(ChrUIsAlpha(u'ª') && !ChrUIsUpper(u'ª') && !ChrUIsLower(u'ª'));
  EXPECT_TRUE(ChrUIsDigit(u'7') && ChrUIsAlNum(u'7') && !ChrUIsAlpha(u'7'));
}

TEST(Characters, MarksOfTheEngineAndBlanksAreNothing) {
  for (const char16_t unit : {0, 2, 13, 14, 15, 31, 32, 0x3E7, 0xA0, 0x2003, 0x4E00, 0xD800, 0xFFFF})
    EXPECT_FALSE(ChrUIsAlNum(unit) || ChrUIsPunct(unit) || ChrUIsMisc(unit)) << int{unit};
}

TEST(Characters, EachCaseLeadsToTheOther) {
  // The two strings are matched by position and need equal lengths.
  const std::u16string_view upper = u"AÉŸĐŁŽŊΆΏΣЁЯЂӁẀ";
  const std::u16string_view lower = u"aéÿđłžŋάώσёяђӂẁ";
  for (std::size_t i = 0; i < upper.size(); ++i) {
    EXPECT_EQ(ChrUConv2Lower(upper[i]), lower[i]);
    EXPECT_EQ(ChrUConv2Upper(lower[i]), upper[i]);
  }
  EXPECT_EQ(ChrUConv2Upper(u'ı'), u'I');
  EXPECT_EQ(ChrUConv2Upper(u'ß'), u'ß');
  EXPECT_EQ(ChrUConv2Lower(u'5'), u'5');
}

// A letter without an accent gets a blank as its mark and still makes the round trip. A pair for
// which there is no letter gives 0.
TEST(Characters, AccentsComeOffAndGoBackOn) {
  const struct {
    char16_t letter, base;
    char accent;
  } cases[] = {{u'é', u'e', '\''}, {u'À', u'A', '`'}, {u'î', u'i', '^'}, {u'ñ', u'n', '~'}, {u'ü', u'u', ':'},
               {u'ő', u'o', '"'},  {u'Å', u'A', 'o'}, {u'ç', u'c', ','}, {u'š', u's', 'v'}, {u'й', u'и', '('},
               {u'ß', u'ß', ' '},  {u'a', u'a', ' '}, {u' ', u' ', ' '}};
  for (const auto& [letter, base, accent] : cases) {
    EXPECT_EQ(U2I(letter), (AccentedCharacter{base, accent}));
    EXPECT_EQ(qI2U({base, accent}), letter);
  }
  EXPECT_EQ(qI2U({u'q', '\''}), 0);
}

// Letters change by looks, not by sound: Latin P becomes the Cyrillic letter of the same shape.
// What has no twin in the wanted script, like Q, stays.
TEST(Characters, ChangeIntoTheScriptOfALanguage) {
  EXPECT_EQ(ChrPageModify2Language(u'P', 36), u'Р');
  EXPECT_EQ(ChrPageModify2Language(u'ë', 36), u'ё');
  EXPECT_EQ(ChrPageModify2Language(u'Q', 36), u'Q');
  EXPECT_EQ(ChrPageModify2Language(u'i', 36), u'i');
  EXPECT_EQ(ChrPageModify2Language(u'i', 35), u'і') << "Ukrainian has it";
  EXPECT_EQ(ChrPageModify2Language(u'H', 15), u'Η') << "Greek";
  EXPECT_EQ(ChrPageModify2Language(u'Н', 33), u'Н') << "Bulgarian";
  EXPECT_EQ(ChrPageModify2Language(u'Р', 9), u'P');
  EXPECT_EQ(ChrPageModify2Language(u'Ω', 9), u'Ω');
  EXPECT_EQ(ChrPageModify2Language(u'ό', 9), u'ó');
}

// The numbers add up from bits: H is 12, the 4 of x and the 8 of the apostrophe, and É adds 16. A
// blank has no answer rather than 0.
TEST(Characters, SizesTellWhichPartsOfTheLineAreCovered) {
  EXPECT_EQ(ChrUSizeAttrib(u'H'), 12);
  EXPECT_EQ(ChrUSizeAttrib(u'Q'), 15);
  EXPECT_EQ(ChrUSizeAttrib(u'É'), 28);
  EXPECT_EQ(ChrUSizeAttrib(u'x'), 4);
  EXPECT_EQ(ChrUSizeAttrib(u'p'), 7);
  EXPECT_EQ(ChrUSizeAttrib(u','), 2);
  EXPECT_EQ(ChrUSizeAttrib(u'\''), 8);
  EXPECT_EQ(ChrUSizeAttrib(u' '), std::nullopt);
}

}  // namespace
}  // namespace tevk
