/*
 * Checks how a gap is measured from the map around it: the white on both sides of its centre, the
 * ink within it, and the text size next to it. Each test draws a map, adds up its ink, and passes
 * both in a `GapField`. The sums and scores must be complete before `measure_gap` runs, which then
 * fills in the gap in place.
 */
#include "engine/decomp/gaps/gap_search.h"
#include "engine/decomp/gaps/gap_bands.h"
#include "engine/decomp/gaps/gap_measures.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

/// The row gap of ten cells through the middle of the fifth row, not measured yet.
CLUMP gap_in_row_four() {
  CLUMP gap;
  // Row 4 reaches from 4 to 5, so 4.5 is its middle.
  gap.end_a.y = gap.end_b.y = 4.5;
  set_gap_ends(gap, 0, 10);
  gap.thickness = 1;
  gap.level = kRegionLevel;
  // Neither value can be a real measure, so a field that was never filled in would show up in the
  // checks.
  gap.text_size = gap.ink = -1;
  return gap;
}

TEST(GapSearchTest, AGapIsMeasuredByTheTextOnBothSides) {
  PictureMap map({"..........",  //
                  "tttttttttt",  //
                  "tttttttttt",  //
                  "..........",  //
                  "..........",  //
                  "..........",  //
                  "..........",  //
                  "..........",  //
                  "tttttttttt",  //
                  "tttttttttt",  //
                  ".........."});
  const RegionMaps maps = map.maps();
  for (int y : {1, 2}) std::fill_n(maps.scores.row(y), 10, 4);
  for (int y : {8, 9}) std::fill_n(maps.scores.row(y), 10, 7);
  const I2BOX box(0, 0, 10, 11);
  InkSums sums;
  sums.add_up(maps.classes, box);
  const GapField field{ClumpKind::row, maps.classes, maps.scores, box, sums};

  CLUMP gap = gap_in_row_four();  // two rows above it are white, and three below
  measure_gap(field, box, gap);
  EXPECT_EQ(gap.ink, 0);
  EXPECT_EQ(gap.text_size, 4);
  // The scores are 4 above and 7 below: the gap takes the 4, and the step is their difference.
  EXPECT_EQ(gap.size_step, 3);
  // Only five rows are white, 3 to 7, as the band below shows. Seven is what the three white rows
  // of the longer side make when counted on both sides of the gap's own row.
  EXPECT_EQ(gap.thickness, 7);
  const GapBand white = white_band(field, gap);
  EXPECT_EQ(white.first, 3);
  EXPECT_EQ(white.last, 7);
}

/// Beside ragged text the white lies farther to one side of the gap's centre.
TEST(GapSearchTest, PartsOfAGapBetweenColumnsHoldNoMoreInkThanTheWhole) {
  PictureMap map({"..........",  //
                  "tttttttttt",  //
                  "..........",  //
                  "..........",  //
                  "..........",  //
                  "..........",  //
                  "tttttttttt",  //
                  "tttttttttt",  //
                  ".........."});
  const RegionMaps maps = map.maps();
  const I2BOX box(0, 0, 10, 9);
  InkSums sums;
  sums.add_up(maps.classes, box);
  const GapField field{ClumpKind::column, maps.classes, maps.scores, box, sums};

  CLUMP gap = gap_in_row_four();
  measure_gap(field, box, gap);
  // The second measurement starts from the thickness that the first one left. Two rows above the
  // centre row are white but only one below, so two rows to each side would touch the text in row
  // 6. The shortened gap must still come out without ink.
  set_gap_ends(gap, 0, 5);
  measure_gap(field, box, gap);
  EXPECT_EQ(gap.ink, 0);
}

}  // namespace
}  // namespace tevk
