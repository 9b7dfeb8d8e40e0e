/*
 * Reads printed characters through the whole classifier and checks that the right one is found.
 * ASCII goes through the plugin as the engine calls it, where the letter may stand anywhere among
 * the choices. Signs beyond ASCII are read by DrawnLetter and compared by their internal code.
 */
#include "engine/sisits/rules.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>

#include "engine/model/codes/choice_codes.h"
#include "engine/model/groups/char_result.h"
#include "engine/sisits/sisits_source.h"
#include "tests/engine/sisits/drawn_letter.h"

namespace tevk {
namespace {

/// What the classifier tells the engine.
std::u16string choices_for(const std::string& font, char letter) {
  // The fixed seed prints the same image on each run.
  Random random(1);
  auto printed = PrintFont(font).print(letter, {.em = 64 * 42}, random);
  const PIXELS image(&printed->image);
  CHAR_RESULT result;
  const DLIST<CHAR_GROUP> groups;
  SLIST<CHOICE> choices;
  sisits_plugin().classify({.result = result, .groups = groups, .image = &image}, choices);
  std::u16string characters;
  for (const CHOICE* choice : choices) characters += choice_codes(*choice);
  // The text is already copied out of the choices, so they can be freed before it is returned.
  choice_list_clear(choices);
  return characters;
}

TEST(Rules, ReadAllOfAsciiInDifferentFonts) {
  const ClassifierPlugin sisits = sisits_plugin();
  // choices_for() fetches the plugin anew for each letter, so this one call to open() has to serve
  // them all until close().
  sisits.open({});
  for (const std::string font : {kSerif, kSerifBold, kSans, kSansBold}) {
    for (char letter = '!'; letter <= '~'; ++letter) {
      // In heavy print these look like an accent and an 'l'.
      if (font == kSansBold && (letter == '\\' || letter == '|')) continue;
      EXPECT_NE(choices_for(font, letter).find(letter), std::u16string::npos) << letter << " in " << font;
    }
  }
  sisits.close();
}

// Letters beyond ASCII, in the codes of internal_codes.h.
TEST(Rules, ReadLigaturesAndSigns) {
  const std::pair<char32_t, int> characters[] = {
      {0xFB01, 134}, {U'Æ', 142}, {U'œ', 143}, {U'ß', 150}, {U'¿', 154}, {U'ø', any_of("\224\223\222")}, {U'£', 140}};
  for (const auto& [character, code] : characters) {
    DrawnLetter letter(kSerif, character);
    EXPECT_EQ(letter.read_code(), code) << static_cast<unsigned>(character);
  }
}

}  // namespace
}  // namespace tevk
