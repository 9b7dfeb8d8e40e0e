/*
 * Pins down the numbers, texts and tables of the engine codes. Codes go to text through
 * engine_code_text and back through engine_code_of, and kinds, parts and languages are then asked
 * by code. The character classes are looked up by character instead, with no code in between.
 */
#include "engine/model/codes/engine_codes.h"

#include <gtest/gtest.h>

#include <set>
#include <string>

#include "engine/model/codes/char_classes.h"

namespace tevk {
namespace {

TEST(EngineCodes, EachStandsForATextOfItsOwn) {
  std::set<std::u16string_view> texts;
  for (uint16_t code = 0; code < kEngineCodeCount; ++code) {
    const std::u16string_view text = engine_code_text(code);
    EXPECT_TRUE(texts.insert(text).second) << code;
    // The code of a ligature has several units, such as 230 with the three of ffi, while
    // engine_code_of takes one unit, so it makes no round trip.
    if (text.size() == 1) {
      EXPECT_EQ(engine_code_of(text[0]), code);
    }
  }
  EXPECT_EQ(engine_code_text(230), u"ffi");
  // This text has one unit, so the loop has also asked that the character 0x0F leads to 479. Code
  // 15, the answer for 中, must therefore have another text.
  EXPECT_EQ(engine_code_text(479), u"\x0F");
  EXPECT_EQ(engine_code_of(u'中'), 15);
}

// Data files and other programs know these numbers.
TEST(EngineCodes, KeepTheirPlaces) {
  const struct {
    uint16_t code;
    std::u16string_view text;
  } cases[] = {{150, u"¨"}, {151, u"¸"}, {152, u"˚"}, {160, u"¡"},  {226, u"ff"}, {229, u"ft"},
               {232, u"—"}, {234, u"´"}, {237, u"˘"}, {254, u"ll"}, {457, u"ij"}, {458, u"IJ"}};
  for (const auto& [code, text] : cases) EXPECT_EQ(engine_code_text(code), text);
}

TEST(EngineCodes, FallIntoKindsAndParts) {
  EXPECT_EQ(engine_code_kind(u'7'), kDigitCode);
  EXPECT_EQ(engine_code_kind(engine_code_of(u'É')), kUpperCode);
  EXPECT_EQ(engine_code_kind(227), kLowerCode);
  EXPECT_EQ(engine_code_kind(u'"'), kSignCode | kQuoteCode);
  EXPECT_EQ(engine_code_kind(u' '), 0);

  // An accent is a code as well: 234, 151 and 152 are the signs ´, ¸ and ˚ from the test above. A
  // letter without one is its own base, with accent 0.
  const struct {
    char16_t letter;
    uint16_t base, accent;
  } cases[] = {{u'é', u'e', 234},  {u'ç', u'c', 151},  {u'ę', u'e', 99}, {u'ů', u'u', 152},
               {u'ñ', u'n', u'~'}, {u'ø', u'o', u'/'}, {u'x', u'x', 0}};
  for (const auto& [letter, base, accent] : cases) {
    const EngineCodeParts parts = engine_code_parts(engine_code_of(letter));
    EXPECT_EQ(parts.base, base);
    EXPECT_EQ(parts.accent, accent);
  }
}

TEST(EngineCodes, BelongToLanguages) {
  const auto is_used_in = [](char16_t unit, std::string_view language) {
    // The index of a language is also the place of its bit. A name that is not found counts as
    // unused.
    for (int i = 0; i < kEngineLanguageCount; ++i)
      if (engine_language_name(i) == language) return (engine_code_languages(engine_code_of(unit)) >> i & 1) != 0;
    return false;
  };
  EXPECT_TRUE(is_used_in(u'a', "eng") && is_used_in(u'ü', "grm") && is_used_in(u'Ü', "grm") && is_used_in(u'ж', "rus"));
  EXPECT_FALSE(is_used_in(u'|', "eng") || is_used_in(u'ü', "eng") || is_used_in(15, "grm"));

  // The classifier's table for English has room for no more.
  int english = 0;
  for (uint16_t code = 0; code < kEngineCodeCount; ++code) english += engine_code_languages(code) & 1;
  EXPECT_EQ(english, 108);
}

TEST(CharClasses, TellCharactersApartInFourDegrees) {
  // The degrees draw different lines: a and A differ in the first number but share 3 in the
  // second, while A and Q share 2 in the first and differ in the second.
  const struct {
    char16_t unit;
    CharClasses classes;
  } cases[] = {
      {u'a', {3, 3, 3, 2}},   {u'A', {2, 3, 2, 2}},   {u'i', {17, 11, 3, 2}}, {u'Q', {2, 19, 2, 2}},
      {u'1', {14, 0, 4, 0}},  {u'\'', {5, 0, 5, 3}},  {u'.', {20, 0, 21, 0}}, {u'—', {19, 0, 20, 0}},
      {u'•', {12, 0, 11, 0}}, {u'…', {20, 0, 21, 0}}, {u'€', {8, 0, 8, 0}},   {u'■', {12, 0, 11, 0}},
      {u'Σ', {2, 0, 2, 2}},   {u'ж', {3, 0, 3, 2}},   {u'中', {0, 0, 0, 0}},  {15, {0, 0, 0, 0}},
  };
  for (const auto& [unit, classes] : cases) EXPECT_EQ(char_class_lookup(unit), classes) << int{unit};

  for (char16_t unit = 0; unit < 0x2600; ++unit) {
    const CharClasses classes = char_class_lookup(unit);
    ASSERT_TRUE(classes.shape < 25 && classes.letter < 67 && classes.coarse < 35 && classes.kind < 4) << int{unit};
  }
}

}  // namespace
}  // namespace tevk
