/*
 * Tests what columns do to text regions: a region that holds two columns is cut at its gutter, one
 * that lies across columns is dealt out among them, and cells in one column are joined. TextPage
 * supplies the page and its lines; column regions are made by hand and put into the page's margins
 * or passed in a list. The checks are mostly on the number of regions and the count of lines in
 * each.
 */
#include <gtest/gtest.h>

#include "engine/regions/columns/column_region_merge.h"
#include "engine/regions/columns/column_region_split.h"
#include "engine/regions/columns/gutter_split.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

using Counts = std::vector<int>;

POLY_REGN* column_region(const I2BOX& box) {
  POLY_REGN* column = new POLY_REGN;
  column->region_type = CONT_COL_REGN;
  column->set_box(box);
  return column;
}

/// Lines of one region on a page that lies askew: their parts begin and end at these places.
std::vector<I2BOX> leaning_lines(int count, const std::vector<std::pair<int, int>>& parts, double skew) {
  std::vector<I2BOX> lines;
  for (int i = 0; i < count; ++i) {
    // The shift grows with the distance from the top: at a skew of 0.05 a line at 500 moves 25 to
    // the left and one at 1660 moves 83.
    const int top = 500 + i * kPitch, shift = static_cast<int>(-skew * top);
    for (const auto& [left, right] : parts) lines.emplace_back(left + shift, top, right + shift, top + kLetterHeight);
  }
  return lines;
}

TEST(GutterSplitTest, LeaningColumnsOfTextInOneRegionAreCutApart) {
  constexpr double kSkew = 0.05;
  TextPage text;
  text.page.skew = kSkew;
  const std::pair<int, int> left(300, 1000), right(1050, 1750);
  // The gap is 50 wide, but over the thirty lines the lean is 58: the left text reaches 975 at the
  // top, and the right one begins at 967 at the bottom. No upright strip is free all the way down.
  text.add_text(leaning_lines(30, {left, right}, kSkew));
  split_regions_at_gutters(text.page);
  ASSERT_EQ(text.line_counts(), (Counts{30, 30}));
  EXPECT_LT(text.page.text_regions.front()->box.right, text.page.text_regions.back()->box.right);
}

TEST(GutterSplitTest, TablesStayWhole) {
  TextPage table;
  // With its right part just 150 wide, the region keeps all of its 60 lines, two to a row.
  table.add_text(leaning_lines(30, {{300, 1000}, {1050, 1200}}, 0));
  split_regions_at_gutters(table.page);
  EXPECT_EQ(table.line_counts(), (Counts{60}));
}

TEST(GutterSplitTest, APieceOfABrokenRuleBesideFewLinesPartsThem) {
  for (const bool has_rule : {false, true}) {
    TextPage text;
    std::vector<I2BOX> lines = leaning_lines(5, {{300, 1000}, {1060, 1750}}, 0);
    // The pieces are 70 high with 30 between them and stand in the middle of the gap from 1000 to
    // 1060.
    for (int i = 0; has_rule && i < 2; ++i) lines.push_back({1028, 500 + 100 * i, 1032, 570 + 100 * i});
    text.add_text(lines);
    split_regions_at_gutters(text.page);
    EXPECT_EQ(text.page.text_regions.size(), has_rule ? 2U : 1U);
  }
}

TEST(ColumnsBesideGutterTest, AreFoundBetweenLinesThatRunThrough) {
  for (const int right_end : {1745, 1200}) {
    TextPage text;
    text.add_text({{300, 400, 1745, 400 + kLetterHeight}});
    // Each part is a region of its own here, unlike above. The line at 400 runs over both sides,
    // and the expected boxes begin below it.
    for (const I2BOX& line : leaning_lines(10, {{300, 995}, {1050, right_end}}, 0)) text.add_text({line});
    const std::vector<I2BOX> columns = columns_beside_gutter(text.page);
    const std::vector<I2BOX> expected{{300, 500, 995, 890}, {1050, 500, 1745, 890}};
    EXPECT_EQ(columns, right_end == 1745 ? expected : std::vector<I2BOX>()) << "cells of a table are no columns";
  }
}

/// Two columns of text with another region over both.
class ColumnSplitTest : public testing::Test {
 protected:
  ColumnSplitTest() {
    text_.add_paragraph({100, 500}, 895, 10);
    text_.add_paragraph({1050, 500}, 895, 10);
    for (const POLY_REGN* column : text_.page.text_regions) {
      I2BOX box = column->box;
      // The columns reach 400 above their text, which leaves room there for the regions that the
      // tests add.
      box.top = 100;
      text_.page.margins.append_at_end(column_region(box));
    }
  }
  /// The boxes of the regions that stand in its place, without the columns' own text.
  std::vector<I2BOX> split() {
    split_regions_by_columns(text_.page);
    std::vector<I2BOX> boxes;
    for (const POLY_REGN* region : text_.page.text_regions) {
      // Regions with ten lines are taken for the columns' own text, so what a test adds must not
      // have ten.
      if (region->text_lines.size() != 10) boxes.push_back(region->box);
    }
    return boxes;
  }
  TextPage text_;
};

TEST_F(ColumnSplitTest, TextAcrossColumnsIsDealtOut) {
  text_.add_text({{100, 200, 995, 230}, {1050, 200, 1945, 230}, {100, 240, 995, 270}, {1050, 240, 1945, 270}});
  const std::vector<I2BOX> parts = split();
  ASSERT_EQ(parts.size(), 2u);
  EXPECT_LT(parts[0].right, parts[1].left);
  EXPECT_EQ(text_.line_counts(), (Counts{10, 10, 2, 2}));
}

TEST_F(ColumnSplitTest, LinesThatLeaveNoGapBetweenTheColumnsStayWhole) {
  text_.add_text({{100, 200, 1945, 230}, {100, 240, 1945, 270}});
  EXPECT_EQ(split().size(), 1u);
}

TEST_F(ColumnSplitTest, OneLineStaysWholeWhereOnlyOneOfItsColumnsWasFound) {
  // The left column goes, so the page knows just the right one when the line is looked at.
  delete_poly(text_.page.margins.pop_front());
  BK_LINE& line = *bk_line_of(*text_.add_text({{700, 200, 1345, 230}}).text_lines.front());
  std::vector<CHAR_GROUP*> in_gap;
  for (CHAR_GROUP* letter : line.members) {
    if (letter->box.right > 980 && letter->box.left < 1060) in_gap.push_back(letter);
  }
  // The letters are gathered first, since removing them while the loop runs over members would
  // disturb it.
  for (CHAR_GROUP* letter : in_gap) {
    line.members.remove(letter);
    group_free(letter);
  }
  EXPECT_EQ(split().size(), 1u);
}

TEST_F(ColumnSplitTest, LargerTextStaysWhole) {
  text_.add_text({{100, 200, 1945, 270}});
  text_.add_text({{100, 200, 400, 230}});  // beside it in the left column
  EXPECT_EQ(split().size(), 2u);
}

TEST_F(ColumnSplitTest, AQuotationThatTheColumnsLeaveRoomForStaysWhole) {
  text_.add_text({{700, 200, 1345, 230}, {700, 240, 1345, 270}});
  for (const I2BOX& beside : {I2BOX(100, 200, 495, 230), I2BOX(1550, 200, 1945, 230)}) text_.add_text({beside});
  // A line fills each column above the quotation, so the five regions expected are these two, the
  // two beside the quotation and the quotation in one piece.
  for (int left : {100, 1050}) text_.add_text({{left, 100, left + 895, 130}});
  EXPECT_EQ(split().size(), 5u);
}

TEST_F(ColumnSplitTest, CaptionsAndHintedTextStayWhole) {
  text_.add_text({{100, 200, 1945, 230}}).set_flags(RegionFlag::caption, true);
  text_.add_text({{100, 300, 1945, 330}}).set_text_hint(Hint::yes);
  EXPECT_EQ(split().size(), 2u);
}

/// Three cells of a table's column.
class ColumnJoinTest : public testing::Test {
 protected:
  ColumnJoinTest() {
    for (int top : {500, 600, 700}) text_.add_text({{100, top, 295, top + kLetterHeight}});
    columns_.append_at_end(column_region({100, 500, 296, 730}));
  }
  ~ColumnJoinTest() override { delete_poly_list(columns_); }
  Counts joined() {
    merge_regions_in_columns(text_.page, columns_);
    return text_.line_counts();
  }
  TextPage text_;
  DLIST<POLY_BASE> columns_;
};

TEST_F(ColumnJoinTest, CellsBecomeOneRegion) { EXPECT_EQ(joined(), Counts{3}); }

TEST_F(ColumnJoinTest, RulesKeepCellsApart) {
  // The rule at 665 lies between the second cell, which ends at 630, and the third, which starts
  // at 700.
  TextPage::add_rule(text_.root, ClumpKind::row, {50, 665, 400, 666});
  EXPECT_EQ(joined(), (Counts{2, 1}));
}

TEST_F(ColumnJoinTest, FramesAcrossTheColumnAndHintedTextPreventJoins) {
  POLY_REGN& frame = text_.add_other(BOX_REGN, {0, 650, 1000, 900});
  frame.set_flags(RegionFlag::boxed, true);
  EXPECT_EQ(joined(), (Counts{1, 1, 1}));
  // The first call joined nothing, so the same cells serve again; without the flag it is the hint
  // on the last cell that keeps all three apart.
  frame.set_flags(RegionFlag::boxed, false);
  text_.page.text_regions.back()->set_text_hint(Hint::yes);
  EXPECT_EQ(joined(), (Counts{1, 1, 1}));
}

TEST_F(ColumnJoinTest, TextBesideThemMustStandOnTheirBaselines) {
  // The column becomes wide enough to hold the texts from 320 to 490 as well.
  columns_.front()->box.right = 496;
  text_.add_text({{320, 500, 490, 530}});
  POLY_REGN& low = text_.add_text({{320, 612, 490, 642}});  // 0.6 x-heights lower than its neighbour
  EXPECT_EQ(joined(), (Counts{1, 1, 1, 1, 1}));
  // Just the baseline of the low text changes, not its box. Five lines become four, so the row of
  // the low text still counts as two.
  baseline_curve_set_line(low.text_lines.front()->baseline, 1000, 0, 641);
  EXPECT_EQ(joined(), Counts{4}) << "the two of the first row are one line now";
}

}  // namespace
}  // namespace tevk
