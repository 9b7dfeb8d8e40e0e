/*
 * Checks the small tests that fonts are grouped by: the slot of a character, the height a letter
 * has, the slant of a word and small capitals. Letters come from TypedText, which fills a galley
 * without an image. Two of the tests then set the word marks by hand, as they type one word in
 * several calls.
 */
#include "engine/fcon/groups/letter_predicates.h"

#include <gtest/gtest.h>

#include "engine/fcon/groups/character_forms.h"
#include "tests/engine/fcon/typed_letters.h"

namespace tevk {
namespace {

TEST(CharacterForms, NumberTheCharactersThatFontsAreComparedBy) {
  constexpr struct {
    uint16_t code;
    int slot;
  } kSlots[] = {{'0', 0}, {'Z', 35}, {'a', 36}, {128, 62}, {134, 66}, {251, 78}, {369, 107}, {458, 126}};
  // Ten digits and 26 capitals come first, so a has slot 10 + 26 = 36, and code 128 follows z at
  // 62.
  for (const auto& [code, slot] : kSlots) EXPECT_EQ(fcon_char_slot(code), slot) << code;
  for (const int code : {int{'.'}, 130, 270, 459}) EXPECT_FALSE(fcon_char_slot(code)) << code;
}

TEST(LetterPredicates, TellWhichHeightALetterHas) {
  GALLEY galley;
  TypedText(galley).type("Hkf5xe!tQIzp");
  std::string tall, at_least, small;
  for (const FCON_LETTER& letter : galley.batch()) {
    if (tall_letter_test(letter)) tall += static_cast<char>(letter.code);
    if (tall_letter_broad_test(letter)) at_least += static_cast<char>(letter.code);
    if (x_height_letter_test(letter)) small += static_cast<char>(letter.code);
  }
  EXPECT_EQ(tall, "Hkf5I");
  EXPECT_EQ(at_least, "Hkf5tQ");
  EXPECT_EQ(small, "xe");
}

TEST(LetterPredicates, SlantOfAWord) {
  const auto verdict = [](std::initializer_list<uint8_t> slants) {
    GALLEY galley;
    TypedText text(galley);
    for (const uint8_t slant : slants) text.type("n", {.slant = slant});
    for (FCON_LETTER& letter : galley.batch()) letter.status = {};
    galley.letters.back().status = LetterStatus::word_end;
    return word_slant_verdict(galley, 0);
  };
  EXPECT_EQ(verdict({1, 2, 1, 0}), kUpright);
  EXPECT_EQ(verdict({1, 2, 3}), 0);
  // 7 and 5 win against a single 1, but not against two of them.
  EXPECT_EQ(verdict({7, 5, 1}), 7);
  EXPECT_EQ(verdict({7, 1, 1, 5}), 0);
}

TEST(LetterPredicates, SmallCapitalsAreLowerThanTheFirst) {
  const auto test = [](std::string_view first, std::string_view rest, int rest_height) {
    GALLEY galley;
    TypedText text(galley);
    text.type(first, {.capital = 30});
    text.type(rest, {.capital = rest_height});
    for (std::size_t i = 1; i < galley.letters.size(); ++i) galley.letters[i].status.clear(LetterStatus::word_start);
    galley.letters[0].status = LetterStatus::word_start;
    // Asked about letter 2 inside the word, the function still marks letter 0, where the word
    // starts.
    const SmallCapitals result = small_caps_word_test(galley, 2);
    EXPECT_EQ(galley.letters[0].status.has(LetterStatus::first_capital), result == SmallCapitals::yes);
    return result;
  };
  // 23 against 30 is low enough for small capitals, 29 isn't.
  EXPECT_EQ(test("T", "EXT", 23), SmallCapitals::yes);
  EXPECT_EQ(test("T", "EXT", 29), SmallCapitals::no);
  EXPECT_EQ(test("T", "ExT", 23), SmallCapitals::has_lowercase);
}

}  // namespace
}  // namespace tevk
