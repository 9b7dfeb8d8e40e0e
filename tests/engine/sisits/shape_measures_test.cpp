/*
 * Checks the measures that the rules for letters are built on: rounding and angles, searches in a
 * row of numbers, counts of ink runs and walks through the white. numbers() and runs() make the
 * profiles from plain lists, so most expected values can be counted by hand. Empty ranges and
 * failed searches are covered as well, since callers get 0 or -1 for them.
 */
#include "engine/sisits/shape_measures.h"

#include <gtest/gtest.h>

#include "tests/engine/sisits/drawn_letter.h"

namespace tevk {
namespace {

Numbers<kMaxGlyphRows> numbers(std::initializer_list<int> values) {
  Numbers<kMaxGlyphRows> numbers;
  int i = 0;
  for (const int value : values) numbers.set(i++, value);
  return numbers;
}

CROSSING_PROFILE runs(std::initializer_list<int> values) {
  return bin_distribution(numbers(values), 0, static_cast<int>(values.size()));
}

TEST(ShapeMeasures, RoundsAsTheRulesExpect) {
  EXPECT_EQ(percent_of(1, 3), 33);
  EXPECT_EQ(percent_of(2, 3), 67);
  EXPECT_EQ(percent_of(5, 0), 0);
  // Halves go away from zero: -3.5 gives -4 and 3.5 gives 4.
  EXPECT_EQ(div_round(-7, 2), -4);
  EXPECT_EQ(div_round(7, 2), 4);
  const struct {
    int dx, dy, degrees;
  } directions[] = {{3, 1, 18}, {-2, -2, -135}, {0, 1, 90}, {1, -1, -45}, {-1, 0, 180}, {0, 0, 0}};
  // The horizontal part comes first, unlike in std::atan2.
  for (const auto& [dx, dy, degrees] : directions) EXPECT_EQ(iatan2_deg(dx, dy), degrees) << dx << ' ' << dy;
}

TEST(ShapeMeasures, SearchesAnswerTheFirstOrTheLastOfEquals) {
  const auto values = numbers({3, 1, 4, 1, 4});
  EXPECT_EQ(prof_argmin(values, 0, 4), 1);
  EXPECT_EQ(prof_argmin_back(values, 0, 4), 3);
  EXPECT_EQ(prof_argmax(values, 0, 4), 2);
  EXPECT_EQ(prof_argmax_back(values, 0, 4), 4);
  EXPECT_EQ(prof_first_ge(values, 0, 4, 5), -1);
  EXPECT_EQ(prof_last_le(values, 0, 2, 1), 1);
  // The range from 3 to 2 is empty, which answers -1, as does a search that finds nothing.
  EXPECT_EQ(prof_max(values, 3, 2), -1);
}

TEST(ShapeMeasures, BridgesGapsOfOnePixelInRunsOfInk) {
  const SISITS_GLYPH glyph = drawn_glyph({"##.##...", "##.##...", "##..#...", "##..#..."});
  const CROSSING_PROFILE bridged = row_crossings_in_window(glyph, {0, 0, 3, 7});
  EXPECT_EQ(bridged.values[0], 1);
  EXPECT_EQ(bridged.values[3], 2);
  // Two of the four rows count as one run once their gap of one pixel is bridged. The gap of two
  // pixels in the others stays.
  EXPECT_EQ(bridged.bin_share[1], 50);
  EXPECT_EQ(glyph_row_crossings_to(glyph).values[0], 2);
  EXPECT_EQ(row_crossings_in_window(glyph, {2, 0, 1, 7}).count, 0);
}

TEST(ShapeMeasures, TellsTheOrderOfRunsAsOctalDigits) {
  const CROSSING_PROFILE bowl = runs({1, 1, 1, 2, 2, 2, 1, 1, 1});
  // Each stretch of equal counts gives one octal digit: 1, then 2, then 1.
  EXPECT_EQ(direction_signature(bowl, 2), 0121);
  EXPECT_EQ(direction_signature(bowl, 0), -1);
}

TEST(ShapeMeasures, WalksThroughTheWhiteUntilInkIsOnBothSides) {
  const SISITS_GLYPH corner = drawn_glyph({"....#", "....#", "....#", "#####"});
  const GlyphPoint end = glyph_edge_walk(corner, {0, 0}, EdgeWalk::down_right);
  // The walk stops where ink lies both below, in row 3, and to the right, in column 4.
  EXPECT_EQ(end.row, 2);
  EXPECT_EQ(end.col, 3);

  const SISITS_GLYPH dented = drawn_glyph({".....", ".....", "...#.", ".....", "....."});
  const GlyphPoint slipped = glyph_edge_scan(dented, {2, 0}, EdgeScan::right);
  EXPECT_EQ(slipped.col, 4);
  // The pixel at row 2, column 3 is in the way, so the scan slips up one row and goes on to the
  // edge.
  EXPECT_EQ(slipped.row, 1);
}

}  // namespace
}  // namespace tevk
