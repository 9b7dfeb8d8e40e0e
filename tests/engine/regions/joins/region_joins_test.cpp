/*
 * Checks the merge of two regions itself and the steps that decide on it for text that is stacked
 * or overlaps. The merge tests look at what has to survive: lines, letters, a valid parent and a
 * graphic large enough for its text. The others run a whole joining step and compare line counts,
 * with cases that differ in one trait such as letter height, alignment or what lies between.
 */
#include <gtest/gtest.h>

#include "engine/regions/joins/overlap_joins.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/joins/vertical_joins.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

using Counts = std::vector<int>;

TEST(RegionMergeTest, TheSurvivorTakesEverythingOver) {
  TextPage text;
  POLY_REGN& graphic = text.add_other(GRAPHIC_REGN, {0, 0, 600, 150});
  POLY_REGN& upper = text.add_text({{100, 100, 595, 130}}, &graphic);
  POLY_REGN& lower = text.add_text({{100, 140, 695, 170}}, &graphic);
  // Counted before the merge, because the second region is used up by it.
  const std::size_t letters = TextPage::letter_count(upper) + TextPage::letter_count(lower);
  merge_regions(text.page, upper, &lower);
  EXPECT_EQ(text.line_counts(), Counts{2});
  EXPECT_EQ(TextPage::letter_count(upper), letters);
  EXPECT_EQ(upper.children.size(), letters);
  // The edges end up one pixel beyond the text's 695 and 170.
  EXPECT_EQ(graphic.as_rectangle(), I2BOX(0, 0, 696, 171)) << "the graphic grows with its text";
}

TEST(RegionMergeTest, TheSurvivorMayLieInTheOther) {
  TextPage text;
  POLY_REGN& outer = text.add_paragraph({100, 100}, 895, 3);
  POLY_REGN& inner = text.add_text({{300, 220, 595, 250}}, &outer);
  // The survivor is a child of the region that goes away, so it must be moved up to the root or it
  // would be lost with its parent.
  merge_regions(text.page, inner, &outer);
  EXPECT_EQ(text.line_counts(), Counts{4});
  EXPECT_EQ(inner.parent, &text.root);
}

class VerticalJoinTest : public testing::Test {
 protected:
  Counts joined() {
    join_regions_vertically(text_.page);
    return text_.line_counts();
  }
  TextPage text_;
};

TEST_F(VerticalJoinTest, TextGoesOnAtItsPitch) {
  text_.add_paragraph({100, 100}, 895, 3);
  text_.add_paragraph({100, 220}, 895, 3);
  text_.add_paragraph({100, 340}, 895, 1);
  text_.add_paragraph({100, 600}, 895, 3);
  text_.page.sure_text = true;
  // With sure_text set nothing is joined, so the same page can be run again. Then the first three
  // texts, 10 pixels apart, become 7 lines, and the last stays alone after a gap of 230.
  EXPECT_EQ(joined(), (Counts{3, 3, 1, 3}));
  text_.page.sure_text = false;
  EXPECT_EQ(joined(), (Counts{7, 3}));
}

TEST_F(VerticalJoinTest, WhatStandsBetweenKeepsTextApart) {
  const auto add_pair = [this](int left) {
    text_.add_paragraph({left, 100}, 395, 3);
    text_.add_paragraph({left, 224}, 395, 3);
  };
  // Four equal pairs with 14 pixels between their texts. The first has nothing in between and
  // joins to 6 lines. The second is parted by a rule and the third by a table, and in the fourth a
  // picture surrounds only the upper text.
  for (int left : {100, 600, 1100, 1600}) add_pair(left);
  TextPage::add_rule(text_.root, ClumpKind::row, {600, 215, 1000, 218});
  add_region(text_.root, TABLE_REGN, {1200, 212, 1300, 222});
  text_.add_other(PICTURE_REGN, {1595, 90, 2000, 211});
  EXPECT_EQ(joined(), (Counts{6, 3, 3, 3, 3, 3, 3}));
}

TEST_F(VerticalJoinTest, EvenLinesJoinEvenWhereTheyStandFarApart) {
  for (int top : {100, 200, 300, 500}) text_.add_paragraph({100, top}, 495, 1);
  // This line is 70 high, against 30 for the others.
  text_.add_text({{100, 360, 595, 430}});
  EXPECT_EQ(joined(), (Counts{3, 1, 1})) << "the fourth one is set in larger letters";
}

TEST_F(VerticalJoinTest, AWordAloneStaysOutOfTheTextAbove) {
  text_.add_paragraph({100, 100}, 895, 3);
  // Stands at the normal pitch below the text, so only its shortness keeps it out.
  text_.add_paragraph({100, 220}, 70, 1);  // three letters
  EXPECT_EQ(joined(), (Counts{3, 1}));
}

TEST(VerticalJoinPairs, LinesThatAreSetTogetherJoin) {
  const struct {
    const char* what;
    I2BOX upper, lower;
    bool joins;
  } cases[] = {
      {"an indent", {160, 100, 795, 130}, {100, 140, 700, 170}, true},
      {"left sides", {100, 100, 300, 130}, {100, 140, 700, 170}, true},
      {"centres", {300, 100, 500, 130}, {100, 140, 700, 170}, true},
      {"a stamp", {350, 100, 600, 130}, {100, 140, 780, 170}, false},
      {"the ends of a footer", {100, 100, 500, 130}, {480, 140, 900, 170}, false},
      {"a heading in larger letters", {100, 100, 700, 145}, {100, 155, 700, 185}, false},
  };
  for (const auto& [what, upper, lower, joins] : cases) {
    TextPage text;
    text.add_text({upper});
    text.add_text({lower});
    join_regions_vertically(text.page);
    EXPECT_EQ(text.page.text_regions.size(), joins ? 1U : 2U) << what;
  }
}

TEST(OverlapJoinTest, OverlappingTextJoinsWithinAColumn) {
  TextPage text;
  POLY_REGN& container = add_region(text.root, CONT_REGN, {0, 0, 1000, 1000});
  // Overlaps the next text, and both reach across the column border at 450. Without columns they
  // join, and the result leaves the container for the root.
  POLY_REGN& region = text.add_text({{100, 100, 595, 130}, {100, 140, 595, 170}}, &container);
  text.add_text({{300, 120, 795, 150}});
  text.page.margins.append_at_end(new POLY_REGN);
  text.page.margins.append_at_end(new POLY_REGN);
  static_cast<POLY_REGN*>(text.page.margins.front())->set_box({0, 0, 450, 1000});
  static_cast<POLY_REGN*>(text.page.margins.back())->set_box({450, 0, 1000, 1000});
  EXPECT_EQ(join_overlapping_regions(text.page), 0) << "they lie in two columns";
  delete_poly_list(text.page.margins);
  EXPECT_EQ(join_overlapping_regions(text.page), 1);
  EXPECT_EQ(text.line_counts(), Counts{3});
  EXPECT_EQ(region.parent, &text.root);
}

TEST(OverlapJoinTest, AHeadingThatReachesIntoTheTextBelowStaysApart) {
  const struct {
    const char* what;
    std::vector<I2BOX> lines;  // above text that begins at 199
    // Most cases reach just one pixel into the text. Height decides: a line of 30 joins and a lone
    // one of 100 doesn't, unless a normal line above shows that it belongs to a column. The last
    // one reaches down to 250, past the whole first line of the text.
    int joins;
  } cases[] = {{"letters of one size", {{100, 170, 895, 200}}, 1},
               {"large ones", {{100, 100, 895, 200}}, 0},
               {"a column whose last line is smeared", {{100, 60, 895, 90}, {100, 100, 895, 200}}, 1},
               {"an accent", {{100, 190, 110, 200}}, 1},
               {"a large one that the text stands beside", {{100, 150, 895, 250}}, 1}};
  for (const auto& [what, lines, joins] : cases) {
    TextPage text;
    text.add_paragraph({100, 199}, 895, 3);
    text.add_text(lines);
    EXPECT_EQ(join_overlapping_regions(text.page), joins) << what;
  }
}

TEST(OverlapJoinTest, MarkedRegionsInsideTextDissolve) {
  TextPage text;
  text.add_paragraph({100, 100}, 895, 10);
  POLY_REGN& marked = add_region(text.root, BOX_REGN, {200, 200, 700, 250});
  add_outline(marked, {210, 210, 220, 220});
  // Only the flagged region is dissolved. Its outline moves to the end of the root's children, and
  // the unflagged box stays, which makes three with the paragraph.
  marked.set_flags(RegionFlag::boxed, true);
  add_region(text.root, BOX_REGN, {200, 300, 700, 350});
  dissolve_small_marked_regions(text.page);
  EXPECT_EQ(text.root.children.size(), 3u);
  EXPECT_EQ(text.root.children.back()->kind, POLYT_STEP);
}

}  // namespace
}  // namespace tevk
