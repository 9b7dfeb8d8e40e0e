/*
 * Tests cutting a set of line pieces into columns, finding gutters that a few lines cross, and
 * merging columns afterwards. add_rows lays out pieces at a fixed pitch, cut() runs the cutter on
 * a copy of them, and boxes_of reduces the result to boxes that are compared in order. The merge
 * tests start from columns that text_column makes up, with figures that fit the box.
 */
#include "engine/regions/columns/column_cut.h"

#include <gtest/gtest.h>

#include "engine/regions/columns/column_merge.h"
#include "engine/regions/columns/hidden_gutter.h"

namespace tevk {
namespace {

using Boxes = std::vector<I2BOX>;

constexpr int kLineHeight = 30, kPitch = 40;

/// A piece for each row.
void add_rows(ColumnPieces& pieces, int left, int right, int top, int rows, int line_height = kLineHeight) {
  for (int i = 0; i < rows; ++i) {
    const int y = top + i * kPitch;
    // The box is 30 high whatever line_height says, so a case can change the size of the text
    // without moving it.
    pieces.push_back({{left, y, right, y + kLineHeight}, line_height});
  }
}

Columns cut(ColumnPieces pieces, const ColumnCut& how = {.resolution = 300}) {
  Columns columns;
  cut_column_pieces(pieces, how, columns);
  return columns;
}

Boxes boxes_of(const Columns& columns) {
  Boxes boxes;
  for (const COLUMN& column : columns) boxes.push_back(column.box);
  return boxes;
}

TEST(ColumnCutTest, CutsAtGuttersAndBetweenRows) {
  ColumnPieces one_row;
  for (int left : {0, 210, 420}) add_rows(one_row, left, left + 200, 0, 1);
  ColumnPieces heading_over_columns;
  add_rows(heading_over_columns, 100, 900, 0, 1);
  add_rows(heading_over_columns, 0, 480, 500, 8);
  add_rows(heading_over_columns, 520, 1000, 500, 8);
  ColumnPieces sizes;
  add_rows(sizes, 0, 500, 0, 4);
  // These rows follow the first four at the same pitch; just their line height of 91, a little
  // over three times 30, sets them apart.
  add_rows(sizes, 0, 500, 160, 4, 3 * kLineHeight + 1);

  const struct {
    const char* what;
    ColumnPieces pieces;
    Boxes columns;
  } cases[] = {
      {"nothing", {}, {}},
      {"words of one row", one_row, {{0, 0, 620, 30}}},
      {"columns below a heading", heading_over_columns, {{100, 0, 900, 30}, {0, 500, 480, 810}, {520, 500, 1000, 810}}},
      {"larger lines below", sizes, {{0, 0, 500, 150}, {0, 160, 500, 310}}},
  };
  for (const auto& [what, pieces, columns] : cases) EXPECT_EQ(boxes_of(cut(pieces)), columns) << what;

  // Eight rows of 30 at a pitch of 40 leave gaps of 10 and end at 500 + 7 * 40 + 30 = 810.
  const COLUMN column = cut(heading_over_columns)[1];
  EXPECT_EQ(column.line_count, 8);
  EXPECT_EQ(column.line_gap, 10);
  EXPECT_EQ(column.ink_area, 8 * 480 * kLineHeight);
}

TEST(ColumnCutTest, CellsOfFixedPitchNeedWiderGutters) {
  ColumnPieces pieces;
  add_rows(pieces, 0, 480, 0, 10);
  // The gutter of 505 - 480 = 25 is wide enough for ordinary text but not for fixed pitch.
  add_rows(pieces, 505, 1000, 0, 10);
  EXPECT_EQ(cut(pieces).size(), 2u);
  EXPECT_EQ(cut(pieces, {.resolution = 300, .fixed_pitch = true}).size(), 1u);
}

TEST(ColumnCutTest, AFewCrossingLinesDontHideAGutter) {
  ColumnPieces pieces;
  add_rows(pieces, 0, 485, 0, 30);
  add_rows(pieces, 515, 1000, 0, 30);
  pieces[12].box.right = 990;  // one line runs over both columns
  // Row 12 covers 480 to 510 and is in none of the columns: the left one falls into rows 0 to 11,
  // ending at 470, and rows 13 to 29, starting at 520.
  EXPECT_EQ(boxes_of(cut(pieces)), (Boxes{{0, 0, 485, 470}, {0, 520, 485, 1190}, {515, 0, 1000, 1190}}));
  EXPECT_EQ(cut(pieces, {.resolution = 300, .finds_hidden_gutters = false}).size(), 1u);
}

TEST(ColumnCutTest, SpacesBelowOneAnotherAreNoHiddenGutter) {
  for (const int gutter : {15, 30}) {
    ColumnPieces words;
    for (int row = 0; row < 30; ++row) {
      // The spaces after the first and third words drift from row to row, so they don't line up.
      // The one at 485 stays in place in all rows but 12, and counts as a gutter when it is 30
      // wide but not at 15.
      const int y = row * kPitch, space = 200 + 10 * (row % 8);
      add_rows(words, 0, space, y, 1);
      add_rows(words, space + 15, row == 12 ? 600 : 485, y, 1);
      add_rows(words, row == 12 ? 615 : 485 + gutter, 700 + space / 4, y, 1);
      add_rows(words, 715 + space / 4, 1000, y, 1);
    }
    EXPECT_EQ(cut(words).size() == 1, gutter == 15);
  }
}

TEST(ColumnCutTest, LinesThatTheirRegionHardlyReachesHideNoGutter) {
  ColumnPieces pieces;
  add_rows(pieces, 0, 485, 0, 30);
  add_rows(pieces, 515, 1000, 0, 30);
  // The first thirty pieces are the left column, so these are its row 20 and the last row of the
  // right one.
  pieces[20].line_height = pieces[59].line_height = -2;
  EXPECT_EQ(find_hidden_gutter(pieces, 30, 300), 30u);
}

/// A dense column of text at 300 dpi.
COLUMN text_column(const I2BOX& box) {
  // The last line has no gap below it, so one is added before dividing: a height of 1190 gives
  // 1200 / 40 = 30 lines.
  const int lines = (box.height() + kPitch - kLineHeight) / kPitch;
  return {.box = box,
          .height_sum = box.height(),
          .ink_area = int64_t{box.width()} * lines * kLineHeight,
          .line_count = lines,
          .line_height = kLineHeight,
          .line_gap = kPitch - kLineHeight};
}

TEST(ColumnMergeTest, KeepsColumnsThatStandSideBySide) {
  const COLUMN left = text_column({0, 0, 900, 1190}), right = text_column({1000, 0, 1900, 1190});
  const COLUMN upper = text_column({0, 0, 900, 590}), lower = text_column({0, 640, 900, 1190});
  // Upper ends at 590 and lower starts at 640; they merge into the box of left unless the rule at
  // 615 lies between. A single column of full width gives nothing, while a lone strip 190 wide is
  // kept.
  const struct {
    const char* what;
    ColumnSets sets;
    Boxes separators;
    Boxes columns;
  } cases[] = {
      {"one", {.aligned = {left}}, {}, {}},
      {"two", {.aligned = {left, right}}, {}, {left.box, right.box}},
      {"parts below each other", {.aligned = {upper, lower}, .others = {right}}, {}, {left.box, right.box}},
      {"its last lines further below",
       {.others = {text_column({0, 0, 900, 1030}), text_column({0, 1080, 900, 1190}), right}},
       {},
       {left.box, right.box}},
      {"with a rule between",
       {.aligned = {upper, lower, right}},
       {{0, 615, 900, 616}},
       {lower.box, upper.box, right.box}},
      {"short ones", {.others = {left, text_column({1000, 0, 1900, 110})}}, {}, {}},
      {"a heading in one",
       {.aligned = {left, right}, .minor = {text_column({100, 400, 500, 430})}},
       {},
       {left.box, right.box}},
      {"a lone strip", {.others = {text_column({0, 0, 190, 1190})}}, {}, {{0, 0, 190, 1190}}},
  };
  for (const auto& [what, sets, separators, columns] : cases) {
    EXPECT_EQ(boxes_of(merge_column_sets(sets, separators, 300)), columns) << what;
  }
}

}  // namespace
}  // namespace tevk
