/*
 * Checks the baselines and letter heights that lines of plain blocks get. Most tests lay out rows
 * of blocks, let `BlockPage::make_lines` assign them to lines and measure these, and then compare
 * the result with numbers known from the layout. The last one goes on to refit the lines. Rows
 * grow downwards, so a larger `bottom` lies lower on the page.
 */
#include "engine/blocking/baselines/baseline_fit.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "tests/engine/blocking/block_page.h"

namespace tevk {
namespace {

TEST(BaselineFitTest, MeasuresRowsOfEqualBlocks) {
  BlockRegion region({{.bottom = 100}, {.bottom = 160}, {.bottom = 220}});
  BlockPage page(region);
  page.make_lines();
  ASSERT_EQ(region.text_lines.size(), 3u);
  for (int i = 0; i < 3; ++i) {
    const BK_LINE& line = region.bk_line(i);
    const int16_t shift = 60 * i;
    // Blocks 30 high that nobody has read count as capitals: the top is 100 - 30 = 70. The
    // x-height is 30 / 1.35 = 22.2, which puts the mean row at 78. The other rows of blocks differ
    // by `shift` alone.
    const LineRows rows{.base = 100, .second = 111, .mean = 78, .top = 70};
    ASSERT_EQ(line.members.size(), 20u);
    EXPECT_NEAR(line_size(line).x_height, 30 / 1.35, 0.01);
    EXPECT_NEAR(line_size(line).cap_height, 30, 0.01);
    for (const CHAR_GROUP* member : line.members) {
      EXPECT_EQ(member->rows.base - shift, rows.base);
      EXPECT_EQ(member->rows.second - shift, rows.second);
      EXPECT_EQ(member->rows.mean - shift, rows.mean);
      EXPECT_EQ(member->rows.top - shift, rows.top);
    }
  }
}

TEST(BaselineFitTest, BendsTheBaselineWithTheLine) {
  BlockRegion region;
  region.box = {100, 60, 690, 220};
  for (int row : {100, 160, 220}) {
    for (int i = 0; i < 20; ++i) {
      // An arch: the first and last block stand on the row, those in the middle 8 above it. A
      // straight baseline would miss by several pixels, more than the bound on `fit_error` below.
      const int bottom = row - static_cast<int>(std::lround(8 * std::sin(std::numbers::pi * i / 19)));
      region.groups.append_at_end(block({100 + 30 * i, bottom - 30, 120 + 30 * i, bottom}));
    }
  }
  BlockPage page(region);
  page.make_lines();
  ASSERT_EQ(region.text_lines.size(), 3u);
  for (const TEXT_LINE* line : region.text_lines) {
    EXPECT_LE(line->baseline.piece_count, 8);
    EXPECT_LT(line->baseline.fit_error, 1);
  }
}

TEST(BaselineFitTest, PartsALineThatHoldsTwo) {
  BlockRegion region({{.count = 10}, {.left = 480, .bottom = 112, .count = 10}});
  // Read as n, a block tells where the baseline is. The halves differ by 12 rows, and each must
  // keep its own level rather than share one between them.
  for (CHAR_GROUP* group : region.groups) read_as(u'n', group);
  BlockPage page(region);
  page.make_lines();
  ASSERT_EQ(region.text_lines.size(), 2u);
  for (int i : {0, 1}) {
    EXPECT_EQ(region.bk_line(i).members.size(), 10u);
    EXPECT_NEAR(baseline_curve_value(region.line(i).baseline, 400), i == 0 ? 100 : 112, 0.01);
  }
}

TEST(BaselineFitTest, PartsALineWhereTheLettersGrow) {
  BlockRegion region({{.count = 10}, {.left = 460, .count = 10, .width = 40, .height = 60, .pitch = 55}});
  // An n has no ascender, so its whole height is x-height: 30 and 60 here, not 30 / 1.35 as for
  // blocks that are unread.
  for (CHAR_GROUP* group : region.groups) read_as(u'n', group);
  BlockPage page(region);
  page.make_lines();
  ASSERT_EQ(region.text_lines.size(), 2u);
  for (int i : {0, 1}) EXPECT_NEAR(line_size(region.bk_line(i)).x_height, i == 0 ? 30 : 60, 0.01);
}

TEST(BaselineFitTest, TakesTheBaselineOfANeighbourWhereTooFewLettersTell) {
  // Two blocks are too few to go by. Their own bottoms are at 92, yet the line must take 100 from
  // the long row to its left.
  BlockRegion region({{.bottom = 100}, {.left = 1000, .bottom = 92, .count = 2, .height = 22}});
  BlockPage page(region);
  page.make_lines();
  ASSERT_EQ(region.text_lines.size(), 2u);
  EXPECT_NEAR(baseline_curve_value(region.line(1).baseline, 1000), 100, 0.01);
  EXPECT_EQ(region.bk_line(1).members.front()->rows.base, 100);
}

TEST(BaselineFitTest, TakesNoBaselineFromAnotherRowThatSlopesByItself) {
  BlockRegion region({{.left = 2000, .bottom = 100, .count = 2}, {.bottom = 300}, {.bottom = 360}});
  for (int i = 0; i < 4; ++i) {
    const int left = 2000 + 30 * i;
    // Bottoms sink by one row every 30 columns, a slope of 1 / 30 = 0.033. This line comes second
    // from the top, and the two blocks above it must stay level at 100 instead of taking on its
    // slope.
    region.groups.append_at_end(block({left, 136 + i, left + 20, 166 + i}));
  }
  BlockPage page(region);
  page.make_lines();
  ASSERT_EQ(region.text_lines.size(), 4u);
  EXPECT_GT(region.bk_line(1).slope, 0.03);
  EXPECT_NEAR(baseline_curve_value(region.line(0).baseline, 2000), 100, 0.5);
}

TEST(BaselineFitTest, TrustsALineOnceItsLettersTell) {
  BlockRegion region({{.bottom = 100}, {.bottom = 160, .count = 2}});
  BlockPage page(region);
  page.make_lines();
  ASSERT_EQ(region.text_lines.size(), 2u);
  // Both flags are set the wrong way round on purpose, so the refit has to clear one and set the
  // other: twenty blocks are enough to tell, two aren't.
  for (int i : {0, 1}) region.line(i).flags.set(TextLineFlag::poor_baseline, i == 0);
  refit_region_lines(region);
  for (int i : {0, 1}) EXPECT_EQ(region.line(i).flags.has(TextLineFlag::poor_baseline), i == 1);
}

}  // namespace
}  // namespace tevk
