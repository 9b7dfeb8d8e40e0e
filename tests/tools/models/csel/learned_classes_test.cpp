/*
 * Checks which characters share a class of shapes that are learned as one, in each language.
 * class_of() looks a character up in the learned classes and spells out its whole class, so an
 * expected text shows both the members and the one that stands for them.
 */
#include "tools/models/csel/learned_classes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "engine/model/codes/engine_codes.h"

namespace tevk {
namespace {

constexpr int kEnglish = 0, kFrench = 1, kRussian = 11, kGreek = 18;

/// The characters of the class that one is in, the one that stands for it first.
std::u16string class_of(char16_t character, int language) {
  // Classes hold engine codes, so the character is translated before the search and the members
  // are translated back.
  const uint16_t code = engine_code_of(character);
  for (const LearnedClass& shape_class : learned_classes(language)) {
    if (std::ranges::find(shape_class, code) == shape_class.end()) continue;
    std::u16string characters;
    for (const uint16_t member : shape_class) characters += engine_code_text(member);
    // Only the members behind the first are sorted, by their character codes. The first must keep
    // its place, and the expected texts don't depend on the order of the others.
    std::sort(characters.begin() + 1, characters.end());
    return characters;
  }
  // An empty text means that no class of this language holds the character, as for é in English.
  return {};
}

TEST(ShapeClassesTest, HoldWhatSizePlaceAndAccentTellApart) {
  EXPECT_EQ(class_of(u'S', kEnglish), u"sS");
  EXPECT_EQ(class_of(u'0', kEnglish), u"o0O");
  EXPECT_EQ(class_of(u'I', kEnglish), u"l\u00071I");
  EXPECT_EQ(class_of(u'`', kEnglish), u",'`");
  EXPECT_EQ(class_of(u'R', kEnglish), u"R");
  EXPECT_EQ(class_of(u'é', kEnglish), u"");

  EXPECT_EQ(class_of(u'É', kFrench), u"ÉÈÊË");
  EXPECT_EQ(class_of(u'ê', kFrench), u"éèêë");
  EXPECT_EQ(class_of(u'Î', kFrench), u"iÎÏîï");
  EXPECT_EQ(class_of(u'Ç', kFrench), u"çÇ");
}

TEST(ShapeClassesTest, HoldWhatLooksAlikeInTwoScripts) {
  EXPECT_EQ(class_of(u'с', kRussian), u"cCс");
  EXPECT_EQ(class_of(u'Н', kRussian), u"") << "the Latin capital stands for it";
  EXPECT_EQ(class_of(u'H', kRussian), u"нH");
  EXPECT_EQ(class_of(u'Ш', kRussian), u"шШ");
  EXPECT_EQ(class_of(u'ν', kGreek), u"vVν");
  constexpr std::size_t kMostClasses = 108;  // that the tables hold
  for (const int language : {kRussian, kGreek}) EXPECT_LE(learned_classes(language).size(), kMostClasses);
}

}  // namespace
}  // namespace tevk
