/*
 * Checks when text regions that stand beside each other become one. Most tests put two texts on a
 * busy page and ask for exactly one join, either in the strict side_by_side mode or in one_column
 * mode, which bridges wider gaps. Rules, graphics and known columns between the texts can forbid a
 * join that the distance alone would allow.
 */
#include "engine/regions/joins/horizontal_joins.h"

#include <gtest/gtest.h>

#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

using Lines = std::vector<I2BOX>;

/// Lines of one width below each other.
Lines lines(int left, int right, int top, int count) {
  Lines boxes;
  for (int i = 0; i < count; ++i) boxes.push_back({left, top + i * kPitch, right, top + i * kPitch + kLetterHeight});
  return boxes;
}

/// Text among wide paragraphs, so that no line of it is taken for a heading.
struct BusyPage : TextPage {
  BusyPage() {
    for (int top : {100, 2900}) add_paragraph({100, top}, 2000, 1);
  }
  /// Whether two texts are joined.
  bool joins(const Lines& a, const Lines& b, JoinMode mode = JoinMode::side_by_side) {
    // Both texts stay on the page afterwards, so a test can run the join again in another mode.
    // Exactly one join counts as true.
    add_text(a);
    add_text(b);
    return join_regions_horizontally(page, mode) == 1;
  }
};

TEST(HorizontalJoinTest, PartsOfALineJoinOverTheGapsThatTheirPlaceAllows) {
  const struct {
    int gap;
    int drop;  // of the second baseline
    JoinMode mode;
    bool joins;
  } cases[] = {{149, 0, JoinMode::side_by_side, true}, {150, 0, JoinMode::side_by_side, false},  // five line heights
               {150, 0, JoinMode::one_column, true},   {400, 0, JoinMode::one_column, true},
               {401, 0, JoinMode::one_column, false},  // twenty x-heights
               {45, 3, JoinMode::side_by_side, true},  {45, 4, JoinMode::side_by_side, false}};
  for (const auto& [gap, drop, mode, joins] : cases) {
    BusyPage text;
    const int left = 695 + gap, right = left + 600, top = 1000 + drop;
    EXPECT_EQ(text.joins({{300, 1000, 695, 1030}}, {{left, top, right, top + 30}}, mode), joins) << gap << ' ' << drop;
  }
}

TEST(HorizontalJoinTest, PageNumbersJoinTheirEntriesHoweverFarAwayTheyStand) {
  BusyPage contents;
  // The gap is 1105 pixels, far over the usual 400, but the right part is only a two-letter
  // number.
  EXPECT_TRUE(contents.joins({{300, 1000, 695, 1030}}, {{1800, 1000, 1845, 1030}}, JoinMode::one_column));
}

TEST(HorizontalJoinTest, AlignedColumnsStayApart) {
  BusyPage text;
  // The gap of 45 would be small enough for a single line; four level lines on both sides keep the
  // texts apart. Only one_column mode then joins them.
  EXPECT_FALSE(text.joins(lines(300, 695, 1000, 4), lines(740, 1300, 1000, 4)));
  EXPECT_EQ(join_regions_horizontally(text.page, JoinMode::one_column), 1);
}

TEST(HorizontalJoinTest, ListsBesideEachOtherStayApartOnAPageWithoutColumns) {
  BusyPage text;
  EXPECT_FALSE(text.joins(lines(300, 695, 1000, 4), lines(845, 1300, 1000, 4), JoinMode::one_column));
  BusyPage table;  // numbers
  // Same rows and the same gap of 150 as above, but the right part is 155 wide instead of 455.
  EXPECT_TRUE(table.joins(lines(300, 695, 1000, 4), lines(845, 1000, 1000, 4), JoinMode::one_column));
}

TEST(HorizontalJoinTest, ABulletJoinsItsParagraph) {
  BusyPage text;
  // The mark is 12 pixels high and lies within the height of the first of three lines.
  EXPECT_TRUE(text.joins({{300, 1008, 312, 1020}}, lines(340, 1300, 1000, 3)));
  EXPECT_TRUE(
      bk_line_of(*text.page.text_regions.front()->text_lines.front())->members.front()->flags.has(GroupFlag::marker));
}

TEST(HorizontalJoinTest, WhatStandsBetweenPartsText) {
  BusyPage text;
  const Lines left = {{300, 1000, 695, 1030}}, right = {{800, 1000, 1300, 1030}};
  // The gap of 105 would join by itself, so whatever keeps the texts apart here is the thing
  // between them. A rule of kind row doesn't, and a picture does only while it is hinted as a
  // graphic.
  CLUMP& rule = TextPage::add_rule(text.root, ClumpKind::column, {750, 900, 752, 1100});
  EXPECT_FALSE(text.joins(left, right));
  rule.kind = ClumpKind::row;
  POLY_REGN& picture = text.add_other(PICTURE_REGN, {740, 990, 760, 1040});
  picture.set_graphic_hint(Hint::yes);
  EXPECT_EQ(join_regions_horizontally(text.page, JoinMode::side_by_side), 0);
  picture.set_graphic_hint(Hint::undecided);
  EXPECT_EQ(join_regions_horizontally(text.page, JoinMode::side_by_side), 1);
}

TEST(HorizontalJoinTest, TextOfTwoColumnsStaysApart) {
  BusyPage text;
  for (int left : {250, 720}) {
    POLY_REGN* column = new POLY_REGN;
    column->set_box({left, 500, left + 450, 2000});
    text.page.margins.append_at_end(column);
  }
  // These are just 30 apart, but each lies in its own column.
  EXPECT_FALSE(text.joins({{300, 1000, 695, 1030}}, {{725, 1000, 1100, 1030}}));
}

}  // namespace
}  // namespace tevk
