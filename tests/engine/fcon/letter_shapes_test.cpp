/*
 * Prints letters with real fonts and checks the face and slant that measure_letter_shapes reads
 * from their pixels. The fixture pastes the letters into one page image, records their boxes and
 * gives each a ring of its own before it measures them. The last test calls two shape rules
 * directly on a drawn H.
 */
#include "engine/fcon/shapes/letter_shapes.h"

#include <gtest/gtest.h>

#include "engine/fcon/shapes/character_rules.h"
#include "tests/engine/sisits/drawn_letter.h"

namespace tevk {
namespace {

constexpr const char* kSerifItalic = "/usr/share/fonts/truetype/liberation/LiberationSerif-Italic.ttf";

/// A page with letters of one font side by side.
class LetterShapes : public testing::Test {
 protected:
  std::vector<FCON_LETTER> measure(const char* font, std::string_view text, int em = 42) {
    auto image = std::make_unique<CImage>(2000, 100, 1);
    const PIXELS pixels(image.get());
    std::vector<FCON_LETTER> letters;
    std::vector<LetterRing> rings;
    int left = 0;
    for (const char character : text) {
      // Seeded anew for each letter, so that the print of a letter doesn't depend on those before
      // it.
      Random random(1);
      auto printed = PrintFont(font).print(character, {.em = 64 * em}, random);
      const PIXELS letter(&printed->image);
      pixels.paste_in(letter, left, 3);
      FCON_LETTER record;
      record.code = character;
      record.left = left;
      record.top = 3;
      record.width = letter.x_size();
      record.height = letter.y_size();
      rings.push_back({static_cast<int>(letters.size())});
      letters.push_back(record);
      left += record.width + 5;
    }
    // The state takes its image from the page, so it can be built only after this.
    page_.Attach(kOcrImage, std::move(image));
    FCON_STATE state(page_, *page_.GetImage(kOcrImage));
    state.galley.letters = letters;
    state.galley.batch_size = static_cast<int>(letters.size());
    measure_letter_shapes(state, rings);
    return state.galley.letters;
  }

 private:
  CPage page_;
};

TEST_F(LetterShapes, TellTheFaceOfUprightLetters) {
  constexpr std::string_view kTelling = "DEFHKLRhknpPf";
  for (const FCON_LETTER& letter : measure(kSerif, kTelling)) {
    EXPECT_EQ(letter.face_form, FaceForm::serif) << static_cast<char>(letter.code);
    EXPECT_LE(letter.slant, 1) << static_cast<char>(letter.code);
  }
  for (const FCON_LETTER& letter : measure(kSans, kTelling)) {
    EXPECT_EQ(letter.face_form, FaceForm::sans_serif) << static_cast<char>(letter.code);
    EXPECT_LE(letter.slant, 1) << static_cast<char>(letter.code);
  }
}

// In steps of 2 degrees; the font leans by some 15.
TEST_F(LetterShapes, TellHowFarLettersLean) {
  // Steps 3 to 9 are 6 to 18 degrees; a lean of 15 gives about 7.
  for (const FCON_LETTER& letter : measure(kSerifItalic, "DEFHKLRTNMIlbdhkp"))
    EXPECT_TRUE(letter.slant >= 3 && letter.slant <= 9) << static_cast<char>(letter.code) << int{letter.slant};
}

TEST_F(LetterShapes, TellNothingOfSmallPrint) {
  const FCON_LETTER small = measure(kSerif, "E", 10)[0];
  // If the font printed this E 8 pixels high or higher, the results below would say nothing of
  // small print.
  ASSERT_LT(small.height, 8);
  EXPECT_EQ(small.face_form, FaceForm::none);
  EXPECT_EQ(small.slant, 0);
}

TEST(CharacterRules, TellSerifsOfLegs) {
  for (const FconRule rule : {fcon_rule_sharp_s, fcon_rule_legs}) {
    for (const char* font : {kSerif, kSans}) {
      DrawnLetter drawn(font, U'H');
      ShapeContext& shape = drawn.measure();
      EXPECT_TRUE(rule(shape));
      // A rule leaves the face it found as a number in rule_variant. The test for kSerif compares
      // pointers, which works because the loop hands on the constants themselves.
      EXPECT_EQ(static_cast<FaceForm>(shape.rule_variant), font == kSerif ? FaceForm::serif : FaceForm::sans_serif);
    }
  }
}

}  // namespace
}  // namespace tevk
