/*
 * Prints single letters from a font under chosen settings and measures the image and the lines
 * that come with it. The fixture's print() starts from the same random seed at each call, so two
 * prints differ by their settings alone. Tests that expect no letter call the font directly, since
 * there the result is empty.
 */
#include "tools/models/printing/printed_letter.h"

#include <gtest/gtest.h>

#include "tools/typeset/face.h"

namespace tevk {
namespace {

class PrintedLetterTest : public testing::Test {
 protected:
  // Dereferences the result unasked, so it is only for characters that leave ink.
  PrintedLetter print(char32_t character, const Printing& printing) {
    Random random(1);
    return *font_.print(character, printing, random);
  }

  PrintFont font_{kFontFolder + "liberation/LiberationSans-Regular.ttf"};
  // Sizes count in 64ths of a pixel: this em is 50 pixels, which makes an 'H' about 34.5 pixels
  // high.
  Printing plain_{.em = 50 * 64};
};

TEST_F(PrintedLetterTest, StandsOnItsLine) {
  const PrintedLetter capital = print(U'H', plain_);
  EXPECT_NEAR(capital.lines.ascender, 0, 1);
  EXPECT_NEAR(capital.lines.baseline, capital.image.y_size(), 1);
  EXPECT_NEAR(capital.image.y_size(), 50 * 0.69, 1);  // as the font has it
  const PrintedLetter descending = print(U'p', plain_);
  EXPECT_NEAR(descending.lines.mean, 0, 1);
  EXPECT_NEAR(descending.lines.descender, descending.image.y_size(), 1);
}

TEST_F(PrintedLetterTest, ComesOutWiderFatterOrInPieces) {
  const auto ink = [](const PrintedLetter& letter) {
    int ink = 0;
    for (int y = 0; y < letter.image.y_size(); ++y)
      for (int x = 0; x < letter.image.x_size(); ++x) ink += static_cast<int>(letter.image.GetPixel(x, y));
    return ink;
  };
  Printing changed = plain_;
  // 256 is the font's own width, so 512 doubles it.
  changed.width = 512;
  EXPECT_NEAR(print(U'H', changed).image.x_size(), 2 * print(U'H', plain_).image.x_size(), 1);
  const PrintedLetter plain = print(U'i', plain_);
  changed = plain_;
  changed.spread = 128;
  // A spread of 128 is two pixels in all, one on each side of the stem.
  EXPECT_NEAR(print(U'i', changed).image.x_size(), plain.image.x_size() + 2, 1);
  changed = plain_;
  changed.blur = 64;
  // Blur moves ink about but keeps its amount within a tenth.
  EXPECT_NEAR(ink(print(U'i', changed)), ink(plain), ink(plain) / 10);
  changed = plain_;
  changed.smallest_part = 40;  // more than the dot has
  EXPECT_LT(print(U'i', changed).image.y_size(), plain.image.y_size());
}

TEST_F(PrintedLetterTest, LosesThinStrokesInPaleCopies) {
  Printing printing{.em = 40 * 64, .blur = 64, .threshold = 170};
  Random random(1);
  // The thin '_' survives blur and threshold alone; with two copies it vanishes, while the 'l'
  // still comes out.
  EXPECT_TRUE(font_.print(U'_', printing, random));
  printing.copies = 2;
  EXPECT_FALSE(font_.print(U'_', printing, random));
  EXPECT_TRUE(font_.print(U'l', printing, random));
}

TEST_F(PrintedLetterTest, IsNoneWithoutInk) {
  Random random(1);
  EXPECT_FALSE(font_.print(U' ', plain_, random));
  EXPECT_FALSE(font_.print(U'\uFFFF', plain_, random));
  EXPECT_THROW(PrintFont("missing.ttf"), std::runtime_error);
}

}  // namespace
}  // namespace tevk
