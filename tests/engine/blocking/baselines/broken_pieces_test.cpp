/*
 * Checks when pieces of a broken character may be joined, and what joining does to the line. The
 * first two tests ask about single boxes and change nothing. The others call `line_absorb_piece`
 * and then look at the member that is left, the line's members and its infos, which must still
 * agree with each other.
 */
#include "engine/blocking/baselines/broken_pieces.h"

#include <gtest/gtest.h>

#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

TEST(BrokenPiecesTest, PiecesOfOneCharacterStandCloseAboveEachOther) {
  CHAR_GROUP* stem = block({10, 80, 14, 100});
  // The stem covers rows 80 to 100. Gaps of 6 above and 8 below pass, gaps of 20 on either side
  // don't.
  const auto may_join = [&](const I2BOX& box) { return groups_may_join(*stem, *block(box), 8, 30); };
  EXPECT_TRUE(may_join({10, 70, 14, 74}));
  EXPECT_TRUE(may_join({10, 108, 14, 112}));
  EXPECT_FALSE(may_join({10, 40, 14, 60}));
  EXPECT_FALSE(may_join({10, 120, 14, 140}));
}

TEST(BrokenPiecesTest, AMissingPartIsTakenByItsPlaceOnTheLine) {
  BlockLine letters({.count = 6});
  BK_LINE& line = letters.line();
  line_fit(line, 0);
  const CHAR_GROUP& second = *line.members.next_of(line.members.front());
  // The second member covers columns 130 to 150, the third begins at 160. So the first four boxes
  // differ by height and shape alone, and the last is refused for its columns.
  const auto may_join = [&](const I2BOX& box) { return piece_may_join_line(line, second, *block(box), 30); };
  EXPECT_TRUE(may_join({132, 106, 140, 110})) << "below the line, as the lower part of a descender";
  EXPECT_TRUE(may_join({132, 50, 142, 54})) << "a bar above";
  EXPECT_FALSE(may_join({132, 44, 136, 58})) << "something upright above";
  EXPECT_FALSE(may_join({132, 90, 140, 98})) << "on the line";
  EXPECT_FALSE(may_join({162, 74, 170, 78})) << "belongs to the next member";
}

TEST(BrokenPiecesTest, AJoinedMemberKeepsOneInfo) {
  BlockLine letters({.count = 3});
  BK_LINE& line = letters.line();
  CHAR_GROUP* stem = line.members.next_of(line.members.front());
  CHAR_GROUP* dot = letters.add({135, 60, 140, 65});
  for (CHAR_GROUP* member : line.members) member->rows.base = 100;
  rebuild_component_infos(line);
  // The dot has been a member of its own until now. The stem takes over its box, so the top rises
  // from 70 to 60, and four members become three.
  EXPECT_EQ(line_absorb_piece(line, {.group = stem, .piece = dot}), stem);
  EXPECT_EQ(stem->box, I2BOX(130, 60, 150, 100));
  EXPECT_EQ(stem->starting_results.size(), 1u);
  EXPECT_EQ(line.members.size(), 3u);
  EXPECT_EQ(line.member_count, 3);
  ASSERT_EQ(line.infos.size(), 3u);
  EXPECT_EQ(line_find_info(line, *stem)->box, stem->box);
}

TEST(BrokenPiecesTest, AWideMemberTakesThePieceBesideIt) {
  BlockLine letters({.count = 1});
  BK_LINE& line = letters.line();
  CHAR_GROUP* piece = line.members.front();
  CHAR_GROUP* word = letters.add({115, 70, 300, 100});
  for (CHAR_GROUP* member : line.members) member->rows.base = 100;
  rebuild_component_infos(line);
  line_find_info(line, *word)->is_column_piece = true;
  // With `group_stays` the piece would have to survive, so nothing is joined and the line is left
  // fit for the second call. There the wide member wins and grows left from 115 to 100.
  EXPECT_EQ(line_absorb_piece(line, {.group = piece, .piece = word, .group_stays = true}), nullptr);
  EXPECT_EQ(line_absorb_piece(line, {.group = piece, .piece = word}), word);
  EXPECT_EQ(word->box.left, 100);
  EXPECT_EQ(line.left, 100);
  EXPECT_EQ(line.infos.size(), 1u);
}

}  // namespace
}  // namespace tevk
