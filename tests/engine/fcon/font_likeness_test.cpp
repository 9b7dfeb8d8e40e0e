/*
 * Checks how alike two font groups are judged to be, which heights count in this, and what merging
 * does to the ink.
 */
#include "engine/fcon/groups/font_likeness.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

TEST(FontLikeness, PartsSizesThatManyLettersShow) {
  FONT_GROUP font;
  font.letters = 500;
  font.cap_height = 26;
  font.cap_samples = 200;
  FONT_GROUP larger = font;
  larger.cap_height = 30;
  for (const FontComparison comparison : {FontComparison::neighbours, FontComparison::page}) {
    EXPECT_GT(font_likeness(font, font, comparison), 1);
    EXPECT_EQ(font_likeness(font, larger, comparison), 0);
  }
  // Two capitals are too few to prove another size, so 26 against 30 no longer parts the fonts.
  larger.cap_samples = 2;
  EXPECT_GT(font_likeness(font, larger, FontComparison::neighbours), 1);
}

TEST(FontLikeness, MeasuresTheHeightsThatBothHave) {
  FONT_GROUP font;
  font.cap_height = 30;
  FONT_GROUP other;
  other.x_height = 20;
  EXPECT_EQ(height_distance(font, other), std::nullopt);
  other.cap_height = 26;
  EXPECT_EQ(height_distance(font, other), 4);
  font.x_height = 21;
  // The capitals differ by 4 and the small letters by 1; together that makes 2.
  EXPECT_EQ(height_distance(font, other), 2);
}

TEST(MergedFonts, KeepTheInkOfMostLetters) {
  FONT_GROUP font;
  font.letters = 1000;
  font.ink_percent = 45;
  FONT_GROUP lighter = font;
  lighter.letters = 1;
  lighter.ink_percent = 44;
  // (1000 * 45 + 44) / 1001 is just below 45; cut to an integer, it would sink at each of the
  // steps.
  for (int i = 0; i < 50; ++i) font = merged_font(font, lighter);
  EXPECT_EQ(font.ink_percent, 45);
}

}  // namespace
}  // namespace tevk
