/*
 * Checks how the side of a glyph is told as distances per row and then as a line of few straight
 * pieces. stepped() draws rows that begin at given distances and builds the left profile, so the
 * numbers in a test are the profile before smoothing. In the lines x is the row and y the
 * distance. The last test works on a whole glyph instead, where a narrow notch is closed.
 */
#include "engine/sisits/side_profile.h"

#include <gtest/gtest.h>

#include "engine/sisits/polyline.h"
#include "tests/engine/sisits/drawn_letter.h"

namespace tevk {
namespace {

/// Rows of ink that begin at the given distances from the left.
SISITS_GLYPH stepped(std::initializer_list<int> distances, int width) {
  SISITS_GLYPH glyph;
  glyph.height = static_cast<int>(distances.size());
  glyph.width = width;
  glyph.stride = (width + 7) / 8;
  int row = 0;
  for (const int distance : distances)
    glyph.set_row_pixels(row++, ~uint64_t{0} >> distance & ~uint64_t{0} << (64 - width));
  side_profile_build(glyph, GlyphSide::left);
  return glyph;
}

TEST(SideProfile, StraightSidesAreOnePiece) {
  const SISITS_GLYPH bar = stepped({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}, 4);
  const POLYLINE& line = bar.left_profile.poly;
  EXPECT_EQ(line.pieces, 1);
  EXPECT_EQ(line.vertices, 2);
  EXPECT_EQ(line.x[1], 11);
  EXPECT_EQ(line.turn[1], 0);

  const SISITS_GLYPH slope = stepped({11, 10, 9, 8, 7, 6, 5, 4, 3, 2, 1, 0}, 14);
  EXPECT_EQ(slope.left_profile.poly.pieces, 1);
  // The distance falls by one with each row, hence -45 degrees.
  EXPECT_EQ(slope.left_profile.poly.angle[0], -45);
}

TEST(SideProfile, SmoothsOddRowsOfOnePixelOnly) {
  const SISITS_GLYPH dented = stepped({5, 4, 5, 5, 3, 5, 5}, 9);
  // A row that is off by one, 4 between fives, is evened out. The 3 is off by two and stays.
  EXPECT_EQ(dented.left_profile.values[1], 5);
  EXPECT_EQ(dented.left_profile.values[4], 3);
}

TEST(SideProfile, BaysLieBehindTheEnvelope) {
  const SISITS_GLYPH bay = stepped({2, 2, 2, 8, 8, 8, 8, 8, 0, 0, 0, 0, 6, 6, 6, 6}, 12);
  const SIDE_PROFILE& side = bay.left_profile;
  const int deepest = polyline_highest_vertex(side.poly_a);
  // The distance of 8 is split in two: the envelope lies at 2 and the bay is 6 deep behind it.
  EXPECT_EQ(side.poly_a.y[deepest], 6);
  EXPECT_EQ(side.poly_b.y[deepest], 2);
  EXPECT_EQ(prof_count_peaks(side.poly_a).count, 1);  // the end below goes off, but not back
  EXPECT_EQ(side.poly_b.y[side.poly_b.pieces], 6);
}

TEST(SideProfile, MakesDoWithFifteenPieces) {
  // Ten teeth make some twenty straight stretches, more than a line can hold. The pieces must be
  // merged, and the last vertex must still reach row 39.
  const SISITS_GLYPH comb = stepped({0, 0, 9, 9, 0, 0, 9, 9, 0, 0, 9, 9, 0, 0, 9, 9, 0, 0, 9, 9,
                                     0, 0, 9, 9, 0, 0, 9, 9, 0, 0, 9, 9, 0, 0, 9, 9, 0, 0, 9, 9},
                                    12);
  const POLYLINE& line = comb.left_profile.poly;
  EXPECT_LE(line.pieces, kMaxPieces);
  EXPECT_EQ(line.vertices, line.pieces + 1);
  EXPECT_EQ(line.x[line.pieces], 39);
}

TEST(SideProfile, ClosesNarrowNotches) {
  SISITS_GLYPH notched =
      drawn_glyph({"############", "############", "############", "############", "############", "......######",
                   "......######", "############", "############", "############", "############", "############"});
  glyph_features_build(notched);
  ASSERT_TRUE(side_profile_bumps(notched, GlyphSide::left, false));
  EXPECT_TRUE(notched.has_ink_at(5, 0));
  EXPECT_TRUE(notched.has_ink_at(6, 0));
  // Only the mouth of the notch is closed, at column 0. The white behind it stays.
  EXPECT_FALSE(notched.has_ink_at(5, 1));
}

}  // namespace
}  // namespace tevk
