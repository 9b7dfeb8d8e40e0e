/*
 * Checks how members and all that hangs on them pass between two lines: by a split, a merge, or by
 * one line taking single members or a whole side from another. In all these cases the counts,
 * edges and lists of both lines have to agree with the members they end up with. A split needs its
 * infos, gaps and profiles filled in beforehand, or there would be nothing to divide.
 */
#include <gtest/gtest.h>

#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

TEST(LineSplitMergeTest, SplitsALineWithAllThatBelongsToItAndMergesItAgain) {
  BlockLine letters({.count = 6});
  BK_LINE& line = letters.line();
  line.slope = 0;
  line_deskewed_extent(line, 100, 50);
  for (CHAR_GROUP* member : line.members) member->rows.base = 100;
  rebuild_component_infos(line);
  line.set_aside.append_at_end(block({105, 20, 115, 30}));
  line.set_aside.append_at_end(block({250, 20, 260, 30}));
  line.held_out.append_at_end(block({220, 105, 280, 108}));
  line.line_sizes.append_at_end(new TEXT_SIZE);
  line.pitch_gaps = {{120, PITCH_GAP::white}, {180, PITCH_GAP::white}, {210, PITCH_GAP::white}};
  line_build_profiles(line, 300);

  // The given member becomes the first of the new part, so a split at the front is refused with
  // null and the line stays whole.
  EXPECT_EQ(line_split_at(line, line.members.front(), 0), nullptr) << "nothing would be left";
  CHAR_GROUP* fourth = DLIST_ITERATOR<CHAR_GROUP>(line.members)[4];
  // The list iterator counts from 1, so this splits before the block at 190. The slope 0.01 is
  // then set on both halves.
  std::unique_ptr<BK_LINE> part = line_split_at(line, fourth, 0.01);
  ASSERT_TRUE(part);
  EXPECT_EQ(lefts_of(line.members), std::vector<int>({100, 130, 160}));
  EXPECT_EQ(lefts_of(part->members), std::vector<int>({190, 220, 250}));
  for (const BK_LINE* half : {&line, part.get()}) {
    EXPECT_EQ(half->infos.size(), 3u);
    EXPECT_EQ(half->set_aside.size(), 1u);
    // The one text size is there in both halves, as it holds for either of them; the other lists
    // are divided by position.
    EXPECT_EQ(half->line_sizes.size(), 1u);
    EXPECT_EQ(half->member_count, 3);
    EXPECT_EQ(half->width_sum, 60);
    EXPECT_EQ(half->slope, 0.01);
  }
  EXPECT_EQ(part->held_out.size(), 1u);
  // Of the gaps at 120, 180 and 210 only the last lies right of the cut at 190.
  EXPECT_EQ(part->pitch_gaps.size(), 1u);
  // One value for each x from 190 to 270, both included.
  EXPECT_EQ(part->ink_profile.size(), 81u);
  EXPECT_EQ(line.right, 180);
  EXPECT_NEAR(part->bottom - part->top, 30, 0.01);

  // The merge empties the part but doesn't free it; the unique_ptr still does that.
  line_merge(line, *part, 50);
  EXPECT_TRUE(part->members.empty() && part->set_aside.empty() && part->held_out.empty() && part->infos.empty());
  EXPECT_EQ(lefts_of(line.members), std::vector<int>({100, 130, 160, 190, 220, 250}));
  EXPECT_EQ(line.infos.size(), 6u);
  EXPECT_EQ(line.right, 270);
}

TEST(LineSplitMergeTest, ABandThatWouldGetTooHighIsAveraged) {
  BlockLine many({.bottom = 100, .count = 3}), few({.bottom = 160, .count = 1});
  for (BlockLine* each : {&many, &few}) {
    line_fit(each->line(), 0);
    line_deskewed_extent(each->line(), 100, 50);
  }
  line_merge(many.line(), few.line(), 50);
  // Together the bands would reach from 70 to 160, which is more than 50. Instead they are
  // weighted by members: the bottom is (3 * 100 + 160) / 4 = 115, the top (3 * 70 + 130) / 4 = 85.
  EXPECT_EQ(many.line().bottom, 115);
  EXPECT_EQ(many.line().top, 85);
  EXPECT_EQ(many.line().baseline, 115);
}

TEST(LineSplitMergeTest, TakesAccentsAndLettersInGapsFromAnotherLine) {
  BlockLine text({.count = 6}), other;
  line_fit(text.line(), 0);
  // Raised from the block tops at 70, so that the accent at 61 to 67 lies within the line.
  text.line().top_line = 60;
  CHAR_GROUP* accent = other.add({135, 61, 145, 67});
  CHAR_GROUP* behind = other.add({275, 80, 282, 100});
  other.add({135, 20, 145, 26});   // above the line
  other.add({400, 80, 420, 100});  // far behind it
  // Returns the number of members taken. The one at 275 begins 5 pixels behind the end of the line
  // and still counts as near.
  EXPECT_EQ(line_take_from(text.line(), other.line()), 2);
  EXPECT_EQ(lefts_of(other.line().members), std::vector<int>({135, 400}));
  EXPECT_EQ(other.line().member_count, 2);
  EXPECT_EQ(text.line().members.next_of(accent)->box.left, 160);
  EXPECT_EQ(text.line().members.back(), behind);
  EXPECT_EQ(line_take_from(text.line(), other.line()), 0);
}

TEST(LineSplitMergeTest, TakesTheSideOfALongerLineThatHoldsMoreText) {
  for (const bool is_right : {false, true}) {
    BlockLine line({.count = 3}), longer({.left = 10, .count = 9});
    if (is_right) read_as(u'a', longer.line().members.back());
    // The line covers 100 to 180 and takes the three members there, plus three on one side. With
    // nothing read, it takes those on the right. An "a" at 250 turns this round: the right side
    // then stays with the longer line.
    EXPECT_EQ(line_take_overlapping(line.line(), longer.line()), 6);
    EXPECT_EQ(lefts_of(longer.line().members), is_right ? std::vector({190, 220, 250}) : std::vector({10, 40, 70}));
    EXPECT_EQ(longer.line().member_count, 3);
  }
}

}  // namespace
}  // namespace tevk
