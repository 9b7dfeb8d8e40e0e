/*
 * Checks the column profiles of a line, which hold one value for each x from the line's left to
 * its right edge, both included. The ink profile tells the height of the ink, the edge profile
 * where members begin, end or leave a gap, and the chop profile where cuts are possible.
 */
#include <gtest/gtest.h>

#include "engine/model/cuts/chop.h"
#include "engine/model/outlines/chain_outline.h"
#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

using Profile = std::vector<int16_t>;

TEST(ColumnProfilesTest, TellsInkEdgesAndGaps) {
  BlockLine letters;
  letters.add({10, 80, 13, 100});
  letters.add({16, 70, 18, 100});
  letters.add({11, 60, 12, 61});                                     // a speck
  letters.add({14, 90, 15, 100})->flags.set(GroupFlag::row_repeat);  // a dot of a leader
  line_build_profiles(letters.line(), 600);
  // The line runs from 10 to 18, which makes 9 columns. Right edges are exclusive, so the first
  // letter fills 10 to 12. Neither the speck nor the leader dot shows up.
  EXPECT_EQ(letters.line().ink_profile, Profile({20, 20, 20, 0, 0, 0, 30, 30, 0}));
  // Gaps are negative: -25 lies midway between the heights 20 and 30 of the neighbours.
  EXPECT_EQ(letters.line().edge_profile, Profile({20, 0, 0, 20, -25, -25, 30, 0, 30}));
}

TEST(ColumnProfilesTest, ShowsTheLegsOfAnM) {
  BlockLine letters;
  read_as(u'm', letters.add({0, 0, 6, 10}));
  line_build_profiles(letters.line(), 300);
  // Beside the outer edges of height 10, the columns one step inside carry 30, three times the
  // height.
  EXPECT_EQ(letters.line().edge_profile, Profile({10, 30, 0, 0, 0, 30, 10}));
}

TEST(ColumnProfilesTest, MarksTheColumnsOfACut) {
  BlockLine letters;
  CHAR_GROUP* member = letters.add({0, 0, 20, 10});
  POLY_STEP outline;
  member->outlines.append_at_end(&outline);
  // A cut through two strokes: chops with their partners, the second pair joined to the first.
  CHOP* chops[4];
  for (int i = 0; i < 4; ++i) {
    chops[i] = new CHOP;
    chops[i]->point = {8 + i, 3 * i};
    chops[i]->side = i % 2 == 0 ? -1 : 1;
    chops[i]->value = 40;
    outline.chop_list().append_at_end(chops[i]);
  }
  for (int i = 0; i < 4; ++i) chops[i]->partner = chops[i ^ 1];
  chops[1]->next = chops[2];
  chops[2]->next = chops[1];
  line_build_profiles(letters.line(), 300);
  line_mark_chops(letters.line());
  // The points lie at x 8 to 11, and one more column is marked on either side.
  for (int x = 0; x <= 20; ++x) EXPECT_EQ(letters.line().chop_profile[x].is_marked, x >= 7 && x <= 12) << x;
  EXPECT_EQ(letters.line().chop_profile[9].value, 40);
  // The outline is a local that is destroyed before the line, so the list has to let go of it
  // first.
  member->outlines.shallow_clear();
}

}  // namespace
}  // namespace tevk
