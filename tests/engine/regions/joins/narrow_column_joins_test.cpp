/*
 * Checks how narrow columns of numbers, bullets or labels are attached to the text on their right.
 * The digit tests first give the letters a reading, while the marker tests go by size and position
 * alone. A successful join leaves one region fewer, and a refusal leaves the column as it was
 * apart from its mark as narrow.
 */
#include "engine/regions/joins/narrow_column_joins.h"

#include <gtest/gtest.h>

#include "engine/regions/joins/label_columns.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

/// A paragraph, and a column of single letters on its left at the height of every other line.
struct ListPage : TextPage {
  explicit ListPage(int first_top = 100, int height = kLetterHeight) {
    std::vector<I2BOX> marks;
    for (int i = 0; i < 3; ++i) {
      const int top = first_top + i * 2 * kPitch;
      marks.push_back({100, top, 100 + kLetterWidth, top + height});
    }
    column = &add_text(marks);
  }
  POLY_REGN& text = add_paragraph({200, 100}, 895, 5);
  POLY_REGN* column;
};

TEST(NarrowColumnTest, NumbersJoinTheTextBesideThem) {
  const struct {
    const char* what;
    std::u16string_view letters;
    int joins;
  } cases[] = {{"numbers", u"123", 1},          {"a number with a point", u"1.2", 1}, {"one misread", u"78a", 1},
               {"most are letters", u"7ab", 0}, {"bars or ones", u"l1l", 0},          {"marks alone", u".,-", 0},
               {"Cyrillic letters", u"абв", 0}};
  for (const auto& [what, letters, joins] : cases) {
    ListPage list;
    TextPage::read_as(*list.column, letters);
    EXPECT_EQ(join_digit_columns(list.page, false), joins) << what;
    EXPECT_EQ(list.page.text_regions.size(), 2u - joins) << what;
  }
}

TEST(NarrowColumnTest, NumbersStandLevelWithLines) {
  // Letters from 125 to 155 fall between the lines at 100 and 140.
  ListPage list(125);
  TextPage::read_as(*list.column, u"123");
  EXPECT_EQ(join_digit_columns(list.page, false), 0);
  EXPECT_TRUE(list.column->test_flags(RegionFlag::narrow_column)) << "later steps know it by its mark";
}

constexpr int kBullet = 15;

TEST(NarrowColumnTest, MarkersJoinTheirItems) {
  // Marks from 105 to 120 fit inside a line from 100 to 130. From 120 to 135, as further down,
  // they stick out by 5.
  ListPage list(105, kBullet);
  EXPECT_EQ(join_marker_columns(list.page, false), 1);
  int markers = 0;
  // The column is the region that survives, so the markers are looked for in its lines.
  for (const TEXT_LINE* line : list.column->text_lines) {
    for (const CHAR_GROUP* letter : bk_line_of(*line)->members) markers += letter->flags.has(GroupFlag::marker);
  }
  EXPECT_EQ(markers, 3);

  ListPage lower(120, kBullet);
  EXPECT_EQ(join_marker_columns(lower.page, false), 0) << "they stick out of the lines";
}

TEST(NarrowColumnTest, NothingMayStandBetweenColumnAndText) {
  // Marks end at 120 and text begins at 200. The first three pages each get something within that
  // strip; the fourth gets a piece directly below the marks instead, which doesn't stop the join.
  ListPage graphic(105, kBullet), rule(105, kBullet), text(105, kBullet), column(105, kBullet);
  graphic.add_other(GRAPHIC_REGN, {140, 150, 180, 200});
  TextPage::add_rule(rule.root, ClumpKind::column, {150, 90, 153, 300});
  text.add_text({{140, 140, 190, 170}, {140, 180, 190, 210}});
  column.add_text({{100, 285, 120, 300}});
  for (ListPage* page : {&graphic, &rule, &text}) EXPECT_EQ(join_marker_columns(page->page, false), 0);
  EXPECT_EQ(join_marker_columns(column.page, false), 1) << "the column goes on below";
}

/// Two entries of three lines, with labels before some of them.
int regions_with_labels(const std::vector<int>& labelled) {
  TextPage list;
  list.add_paragraph({200, 100}, 600, 3);
  list.add_paragraph({200, 100 + 4 * kPitch}, 600, 3);
  std::vector<I2BOX> labels;
  // Row 3 is the empty one between the entries, so rows 0 to 2 belong to the first and 4 to 6 to
  // the second. All labels start out as a single region, which has to be divided for two regions
  // to remain.
  for (int row : labelled) labels.push_back({100, 100 + row * kPitch, 145, 100 + row * kPitch + kLetterHeight});
  list.add_text(labels);
  join_labels_to_entries(list.page);
  return static_cast<int>(list.page.text_regions.size());
}

TEST(NarrowColumnTest, LabelsJoinTheirEntries) {
  EXPECT_EQ(regions_with_labels({0, 2, 4}), 2);
  // With a label before every line, the column stays a region of its own.
  EXPECT_EQ(regions_with_labels({0, 1, 2, 4, 5, 6}), 3) << "numbers of lines";
}

}  // namespace
}  // namespace tevk
