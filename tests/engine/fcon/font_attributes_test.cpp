/*
 * Sets pages of plain words and checks the face, size and style that the engine gives their
 * letters. plain_page does the setting, and find_attributes runs the engine and returns the
 * letters. The fixture chooses the attributes to look for through a global flag and sets it to 21
 * afterwards.
 */
#include "engine/fcon/font_attributes.h"

#include <gtest/gtest.h>

#include "engine/params/fcon.h"
#include "tests/engine/fcon/set_page.h"

namespace tevk {
namespace {

class FontAttributes : public testing::Test {
 protected:
  FontAttributes() { fcon_attrib_flag = 181; }
  ~FontAttributes() override { fcon_attrib_flag = 21; }
};

/// Lines of ten words.
SetPage plain_page(const Face& face, int lines, int resolution = 300) {
  SetPage page(lines, resolution);
  for (int line = 0; line < lines; ++line) {
    for (std::size_t i = 0; i < 10; ++i) page.set(face, kPlainWords[(line * 7 + i) % kPlainWords.size()]);
    page.end_line();
  }
  return page;
}

TEST_F(FontAttributes, TellFacesAndSizes) {
  for (const Family& family : {kSerifFamily, kSansFamily}) {
    for (const bool white_on_black : {false, true}) {
      const Face regular(kFontFolder + family.name + "Regular.ttf", kEm);
      SetPage page = plain_page(regular, 20);
      // Font sizes are checked as the height of a capital H in pixels, not as em sizes.
      const int capital = regular.ink_box(U'H')->height();
      for (const LETTER& letter : page.find_attributes(white_on_black)) {
        EXPECT_TRUE(letter.style.has(family.face)) << letter.style.word();
        EXPECT_NEAR(letter.font_size, capital, 1);
        EXPECT_EQ(letter.style.has(LetterStyle::Inverse), white_on_black);
      }
    }
  }
}

TEST_F(FontAttributes, AreThoseOfThePageHoweverFineItIs) {
  // Twice the em at twice the resolution is the same size on paper; the size found must be in
  // pixels of this page, not scaled to 300.
  const Face face(kFontFolder + kSerifFamily.name + "Regular.ttf", 2 * kEm);
  SetPage page = plain_page(face, 20, 600);
  for (const LETTER& letter : page.find_attributes()) {
    EXPECT_TRUE(letter.style.has(LetterStyle::Serif));
    EXPECT_NEAR(letter.font_size, face.ink_box(U'H')->height(), 2);
  }
}

TEST_F(FontAttributes, ReachTheEndOfLongPages) {
  SetPage page = plain_page(Face(kFontFolder + kSansFamily.name + "Regular.ttf", kEm), 220);
  // Makes sure that the page is long enough to test what happens beyond the first 12000 letters.
  ASSERT_GT(page.letters().size(), 12000);
  const std::span<const LETTER> letters = page.find_attributes();
  const auto has_face = [](const LETTER& letter) { return letter.style.has(LetterStyle::SansSerif); };
  EXPECT_EQ(std::ranges::count_if(letters, has_face), std::ssize(letters));
}

TEST_F(FontAttributes, LeaveLettersAlone) {
  const Face face(kFontFolder + kSansFamily.name + "Regular.ttf", kEm);
  SetPage locked = plain_page(face, 3);
  for (LETTER& letter : locked.letters().GetText()) letter.style_lock = 1;
  SetPage in_other_script = plain_page(face, 3);
  // One letter of another script, the first, is enough to leave the whole page without attributes,
  // whereas the lock is set on each letter.
  in_other_script.letters().GetText()[0].code = u'א';
  for (SetPage* page : {&locked, &in_other_script}) {
    for (const LETTER& letter : page->find_attributes()) EXPECT_FALSE(letter.style.any());
  }
}

}  // namespace
}  // namespace tevk
