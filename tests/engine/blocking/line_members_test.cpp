/*
 * Checks what a line keeps up to date while members come and go: their order, its edges and sums,
 * the running fit, and the infos that stand beside the members. The last test follows members back
 * out of their line into the groups of the region. Note that the member list and member_count may
 * differ, as the count can leave out members that don't belong to the fit.
 */
#include <gtest/gtest.h>

#include "engine/blocking/line_groups.h"
#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

std::vector<I2BOX> boxes_of(const BK_LINE& line) {
  std::vector<I2BOX> boxes;
  for (const CHAR_GROUP* member : line.members) boxes.push_back(member->box);
  return boxes;
}

TEST(LineMembersTest, KeepsMembersFromLeftToRightAndTheLowerOneFirst) {
  BlockLine letters;
  const I2BOX dot{40, 70, 50, 75}, stem{40, 80, 50, 100}, left{10, 80, 30, 100}, right{60, 80, 80, 100};
  for (const I2BOX& box : {dot, right, stem, left}) letters.add(box);
  // Dot and stem both begin at 40. The stem reaches further down and so comes first, though the
  // dot was added before it.
  EXPECT_EQ(boxes_of(letters.line()), std::vector<I2BOX>({left, stem, dot, right}));
  EXPECT_EQ(letters.line().left, 10);
  EXPECT_EQ(letters.line().right, 80);

  CHAR_GROUP* last = letters.line().members.back();
  line_remove_component(letters.line(), last);
  // Removal only takes the member out of the line; freeing it is left to the caller.
  group_free(last);
  EXPECT_EQ(letters.line().right, 50);
  // What remains is 20 + 10 + 10; the right edge goes back to that of stem and dot.
  EXPECT_EQ(letters.line().width_sum, 40);
}

TEST(LineMembersTest, FlatMembersLeaveTheMeanHeightAlone) {
  BlockLine letters({.count = 2, .height = 20});
  // A box of height 0 counts as a member and adds its width of 20, but the mean of the heights
  // stays at 20.
  letters.add({200, 90, 220, 90});
  EXPECT_EQ(letters.line().mean_height, 20);
  EXPECT_EQ(letters.line().member_count, 3);
  EXPECT_EQ(letters.line().width_sum, 60);
}

TEST(LineMembersTest, FollowsTheFitsWhileMembersAreAdded) {
  BlockLine letters;
  BK_LINE& line = letters.line();
  line.slope = 0;
  const FittedMember how{.min_height = 5, .max_height = 40};
  const BlockRow row;
  for (int i = 0; i < 4; ++i) line_add_component_fitted(line, block(row.box(i)), how);
  // This block is 90 high, over the maximum of 40, so it joins the members without changing
  // baseline, top or count.
  line_add_component_fitted(line, block({300, 70, 320, 160}), how);
  EXPECT_EQ(line.baseline, 100) << "a bracket over two lines doesn't pull the baseline down";
  EXPECT_EQ(line.top, 70);
  EXPECT_EQ(line.member_count, 4);

  // Letters of another size tell that this was no text.
  line_add_component_fitted(line, block({400, 100, 410, 110}), {.alnum = true, .min_height = 5, .max_height = 40});
  // The fit starts afresh from the letter 10 high: the baseline jumps from 100 to 110 and the
  // count falls to 1, while all six members stay in the line.
  EXPECT_EQ(line.baseline, 110);
  EXPECT_EQ(line.member_count, 1);
  EXPECT_EQ(line.members.size(), 6u);
}

TEST(LineMembersTest, FindsTheInfoOfAMemberOrOfItsNeighbour) {
  BlockLine letters({.count = 5});
  BK_LINE& line = letters.line();
  // Infos are built just for members with rows, so the rows are set before the dot is added.
  for (CHAR_GROUP* member : line.members) member->rows.base = 100;
  CHAR_GROUP* dot = letters.add({192, 50, 200, 58});
  rebuild_component_infos(line);
  ASSERT_EQ(line.infos.size(), 5u) << "the dot has no rows";
  for (const CHAR_GROUP* member : line.members) {
    EXPECT_EQ(line_find_info(line, *member)->group == member, member != dot);
  }
  // The dot at 192 has no info of its own and gets that of the block at 190, the one before it.
  EXPECT_EQ(line_find_info(line, *dot)->box.left, 190);

  COMPONENT_INFO* first = line.infos.front();
  first->group = dot;
  line_reposition_info(line, *first);
  // With the dot as its group, the first info belongs at 192, between the blocks at 190 and 220,
  // and so moves to the last place but one.
  EXPECT_EQ(line.infos.previous_of(line.infos.back()), first);
}

TEST(LineGroupsTest, MembersBecomeTheGroupsOfTheirRegionWithTheirFirstReadingsChosen) {
  BlockRegion region;
  BK_LINE& line = region.add_line({.count = 0});
  for (int i = 0; i < 2; ++i) line_add_component(line, read_as(u'n', block(BlockRow().box(i))));
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&region);
  flatten_lines_marking_choices(regions);
  EXPECT_TRUE(line.members.empty());
  EXPECT_EQ(region.groups.size(), 3u) << "with a space behind them";
  for (const CHAR_GROUP* group : region.groups) {
    // The space has a chosen reading as well, so this loop can go over it like the letters.
    const CHAR_RESULT& result = *group->starting_results.front();
    EXPECT_TRUE(result.flags.has(ResultFlag::chosen));
    EXPECT_TRUE(result.choices.front()->flags.has(ChoiceFlag::chosen));
  }
}

}  // namespace
}  // namespace tevk
