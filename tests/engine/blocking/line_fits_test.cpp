/*
 * Checks the geometry of a single line: its fitted baseline, the band it covers, its gaps, and the
 * distance from a point or a stretch to its members or words. The expected numbers follow from the
 * positions of the blocks, mostly with x from 100 and a baseline at 100.
 */
#include <gtest/gtest.h>

#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

TEST(LineFitTest, FollowsTheLettersAndNotTheSpecks) {
  BlockLine letters({.bottom = 200, .slope = 0.05});
  BK_LINE& line = letters.line();
  // Ten specks 4 high, below the minimum of 9 that the fit is given. They lie far above the
  // baseline and would pull it up if they counted.
  for (int x = 100; x < 700; x += 60) letters.add({x, 150, x + 4, 154});
  line_fit(line, 9);
  EXPECT_NEAR(line.slope, 0.05, 0.002);
  // The line's baseline is its height at x = 0. At x = 400 the row has come down by 0.05 * 300 =
  // 15, from 200 to 215.
  EXPECT_NEAR(line.baseline + line.slope * 400, 215, 1);
  EXPECT_NEAR(line.baseline - line.top_line, 30, 0.5);
  EXPECT_EQ(line.member_count, 20);
  EXPECT_LT(line.rms, 1);

  // A refit keeps the slope it finds and moves just the baseline. A level line through this row
  // lies near its middle, at about 214, so that most blocks are off it, by up to some 14 pixels at
  // the ends.
  line.slope = 0;
  refit_line(line, 9);
  EXPECT_EQ(line.slope, 0);
  EXPECT_NEAR(line.baseline, 214, 1);
  EXPECT_GT(line.off_fit_share, 0.8);
}

TEST(LineFitTest, TakesLowMembersWhereThereAreNoOthers) {
  BlockLine letters({.count = 5, .height = 4});
  line_fit(letters.line(), 9);
  EXPECT_EQ(letters.line().member_count, 5);
  EXPECT_EQ(letters.line().baseline, 100);

  BlockLine empty;
  empty.line().slope = 0.01;
  // Without members there is nothing to fit, and the earlier slope stays.
  line_fit(empty.line(), 9);
  EXPECT_EQ(empty.line().slope, 0.01);
  EXPECT_EQ(empty.line().member_count, 0);
}

TEST(LineFitTest, BandsGrowOnlyToTheirLargestHeight) {
  BlockLine letters({.count = 3});
  BK_LINE& line = letters.line();
  line.slope = 0;
  line_deskewed_extent(line, 100, 50);
  EXPECT_EQ(line.top, 70);
  EXPECT_EQ(line.bottom, 100);
  // The top grows first, from 70 to 65; the bottom gets what is left of the 50 and stops at 115
  // instead of 200. After that the band is full, and the next call can't move the top.
  line_widen_band(line, 65, 200, 50);
  EXPECT_EQ(line.top, 65);
  EXPECT_EQ(line.bottom, 115);
  line_widen_band(line, 0, 100, 50);
  EXPECT_EQ(line.top, 65);
}

TEST(LineFitTest, SparseLinesAreMostlyGaps) {
  // A lone member counts as sparse, however wide it is.
  EXPECT_TRUE(line_is_sparse(BlockLine({.count = 1, .width = 500}).line()));
  EXPECT_FALSE(line_is_sparse(BlockLine({.count = 5, .width = 20, .pitch = 40}).line()));
  // Five blocks have 100 pixels of ink. At a pitch of 40 the gaps add up to 80, at 50 to 120,
  // which is more than the ink.
  EXPECT_TRUE(line_is_sparse(BlockLine({.count = 5, .width = 20, .pitch = 50}).line()));
}

TEST(LineFitTest, MeasuresTheDistanceToTheMembersOfAStretch) {
  BlockLine letters({.count = 3});  // x 100 to 180, y 70 to 100
  const BK_LINE& line = letters.line();
  EXPECT_EQ(line_vertical_distance(line, 100, 180, 130), 30);
  EXPECT_EQ(line_vertical_distance(line, 100, 180, 60), 10);
  // No member lies in this stretch, so callers get INT_MAX and must not do sums with it.
  EXPECT_EQ(line_vertical_distance(line, 300, 400, 60), INT_MAX);
}

TEST(LineFitTest, TheNearestWordTellsItsSize) {
  BlockLine letters({.count = 6});
  BK_LINE& line = letters.line();
  for (CHAR_GROUP* member : line.members) member->rows.base = 100;
  rebuild_component_infos(line);
  const auto add_word = [&line](int first, int last) {
    DLIST_ITERATOR<COMPONENT_INFO> at(line.infos);
    auto* size = new TEXT_SIZE;
    size->first_member = at[first];
    size->last_member = at[last];
    line.word_sizes.append_at_end(size);
    return size;
  };
  // Before any word has a size the answer is null.
  EXPECT_EQ(line_nearest_word_size(line, 100, 110), nullptr);
  const TEXT_SIZE* first = add_word(1, 2);   // up to 150
  const TEXT_SIZE* second = add_word(4, 6);  // from 190 on
  // The words end at 150 and begin at 190. The stretch 165 to 170 is 15 from the first and 20 from
  // the second; 172 to 177 is 22 and 13 away.
  for (const auto& [x, nearest] : {std::pair(120, first), {165, first}, {172, second}, {400, second}}) {
    EXPECT_EQ(line_nearest_word_size(line, x, x + 5), nearest) << x;
  }
}

}  // namespace
}  // namespace tevk
