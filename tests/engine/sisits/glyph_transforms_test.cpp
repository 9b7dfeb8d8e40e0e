/*
 * Draws small letters as strings, where '#' is ink, runs bitmap operations on them and compares
 * the shapes that come out. picture() turns a glyph back into such strings, so a failure shows the
 * shape itself. Several tests pass one glyph as both target and source, so the operations must
 * also work in place.
 */
#include "engine/sisits/glyph_transforms.h"

#include <gtest/gtest.h>

#include "engine/sisits/side_profile.h"
#include "tests/engine/sisits/drawn_letter.h"

namespace tevk {
namespace {

std::vector<std::string> picture(const SISITS_GLYPH& glyph) {
  std::vector<std::string> rows(glyph.height, std::string(glyph.width, '.'));
  for (int row = 0; row < glyph.height; ++row)
    for (int col = 0; col < glyph.width; ++col)
      if (glyph.has_ink_at(row, col)) rows[row][col] = '#';
  return rows;
}
using Picture = std::vector<std::string>;

TEST(GlyphTransforms, TransposesAndBack) {
  const std::vector<std::string_view> drawn{"#..........", ".#.........", "..##.....##", "...........", "#.#.#.#.#.#",
                                            "...........", "..........#", "##.........", "..#........", "....#......"};
  const SISITS_GLYPH glyph = drawn_glyph(drawn);
  SISITS_GLYPH transposed;
  SISITS_GLYPH back;
  glyph_transpose(transposed, glyph);
  EXPECT_EQ(transposed.height, 11);
  // The ink at row 6, column 10 moves to row 10, column 6. The swapped place has no ink, as the
  // transposed glyph is only 10 wide.
  EXPECT_TRUE(transposed.has_ink_at(10, 6));
  EXPECT_FALSE(transposed.has_ink_at(6, 10));
  glyph_transpose(back, transposed);
  EXPECT_EQ(picture(back), Picture(drawn.begin(), drawn.end()));
}

TEST(GlyphTransforms, TrimsAndTellsWhereTheInkWas) {
  SISITS_GLYPH glyph = drawn_glyph({"................", "................", ".............##.", "..............#."});
  EXPECT_EQ(glyph_trim(glyph, glyph), 2);
  EXPECT_EQ(picture(glyph), (Picture{"##", ".#"}));
  // The 2 empty rows and 13 empty columns cut off are kept doubled, as 4 and 26.
  EXPECT_EQ(glyph.top, 2 << 1);
  EXPECT_EQ(glyph.left, 13 << 1);
  SISITS_GLYPH white = drawn_glyph({"...", "..."});
  EXPECT_EQ(glyph_trim(white, white), 0);
}

TEST(GlyphTransforms, HalvesToTheLeftPixelOfEachPair) {
  uint8_t row[] = {0b10110011, 0b01011101};
  EXPECT_EQ(glyph_halve_width(row, 2, 1), 1);
  // The pairs 10 11 00 11 01 01 11 01 keep their left bits, 1 1 0 1 0 0 1 0.
  EXPECT_EQ(row[0], 0b11010010);
}

TEST(GlyphTransforms, DoublesWithRoundedCorners) {
  SISITS_GLYPH glyph = drawn_glyph({"##.", "##.", "..#"});
  // Three rows become 2 * 3 - 1 = 5, and a single pixel answers 0.
  EXPECT_EQ(glyph_double(glyph, glyph), 5);
  EXPECT_EQ(picture(glyph), (Picture{".##..", "####.", "####.", ".###.", "....#"}));
  SISITS_GLYPH speck = drawn_glyph({"#"});
  EXPECT_EQ(glyph_double(speck, speck), 0);
}

TEST(GlyphTransforms, SmoothsEdges) {
  SISITS_GLYPH glyph = drawn_glyph({"...#....", "########", "####.###", "########", "#.######"});
  glyph_smooth(glyph, glyph);
  // The hole in the third row is filled. In the last row the corner pixel goes and the gap beside
  // it closes, while the single tip on top stays.
  EXPECT_EQ(picture(glyph), (Picture{"...#....", "########", "########", "########", ".#######"}));
}

TEST(GlyphTransforms, ErodesAndDilates) {
  SISITS_GLYPH glyph = drawn_glyph({"#####", "#####", "#####", "#...#"});
  // Only the middle of the second row has ink all round it. The white border that is left is cut
  // off, hence one row of three.
  EXPECT_EQ(glyph_erode(glyph, glyph), 1);
  EXPECT_EQ(picture(glyph), (Picture{"###"}));
  SISITS_GLYPH dot = drawn_glyph({"#"});
  EXPECT_EQ(glyph_dilate(dot, dot), 3);
  EXPECT_EQ(picture(dot), (Picture{"###", "###", "###"}));
}

TEST(GlyphTransforms, ShearsLeaningStrokesUpright) {
  const SISITS_GLYPH glyph = drawn_glyph({"...##", "..##.", ".##..", "##..."});
  SISITS_GLYPH upright;
  // The top row begins 3 columns to the right of the bottom one, and 3 is the answer.
  EXPECT_EQ(glyph_shear_64(upright, glyph, 45), 3);
  EXPECT_EQ(picture(upright), (Picture{"##", "##", "##", "##"}));
  glyph_shear(upright, glyph, 45, 2);
  EXPECT_EQ(picture(upright), (Picture{"#", "#"})) << "halved, to be narrow enough";
  glyph_shear_64(upright, glyph, 90);
  EXPECT_TRUE(upright.is_empty());

  SISITS_GLYPH tall;
  tall.height = 60;
  tall.width = 40;
  tall.stride = 5;
  // Pixels fill the word from its top bit, so a shift by 24 leaves 64 - 24 = 40 of them, the
  // width.
  for (int row = 0; row < 60; ++row) tall.set_row_pixels(row, ~uint64_t{0} << 24);
  // So strong a lean over 60 rows would spread them far beyond a word of 64 bits. The result must
  // still have rows and keep to the limit.
  glyph_shear_64(upright, tall, 80);
  EXPECT_GT(upright.height, 0);
  EXPECT_LE(upright.width, kMaxGlyphRows);
}

TEST(GlyphTransforms, CutsThinSpursOnly) {
  const auto with_spur = [](std::string_view row) {
    SISITS_GLYPH glyph = drawn_glyph({"...#######", "...#######", "...#######", "...#######", "...#######", row,
                                      "...#######", "...#######", "...#######", "...#######", "...#######"});
    glyph_features_build(glyph);
    return glyph;
  };
  // The pixel at column 0 is parted from the body by white and is cut. Ink that runs through to
  // the body stays.
  SISITS_GLYPH thin = with_spur("#..#######");
  EXPECT_TRUE(glyph_cut_spurs(thin, false));
  EXPECT_FALSE(thin.has_ink_at(5, 0));
  SISITS_GLYPH solid = with_spur("##########");
  EXPECT_FALSE(glyph_cut_spurs(solid, false));
}

}  // namespace
}  // namespace tevk
