/*
 * Tracks the text runs on small drawn maps and compares each map before and after. expect_tracked
 * splits the row pairs into two pictures, scores the text cells and lets track_text_runs change
 * the map in place. White between the branches of a fork is either bridged or left open, and long
 * branches are cut apart.
 */
#include "engine/decomp/gaps/text_runs.h"

#include <gtest/gtest.h>

#include "engine/decomp/gaps/gap_search.h"
#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

/// A row of the map before and after its runs were tracked: 't' is text one cell high, 'a' bridged white.
struct RowPair {
  int count;
  const char* before;
  const char* after;
};

void expect_tracked(const char* what, std::initializer_list<RowPair> rows, const DLIST<CLUMP>& gaps = {}) {
  Picture before, after;
  for (const RowPair& row : rows) {
    before.insert(before.end(), row.count, row.before);
    after.insert(after.end(), row.count, row.after);
  }
  PictureMap map(before);
  const RegionMaps maps = map.maps();
  std::ranges::transform(maps.classes.cells(), maps.scores.cells().begin(), [](uint8_t c) { return c & cell::text; });
  track_text_runs(maps.classes, maps.scores, gaps);
  EXPECT_EQ(map.picture(), after) << what;
}

// Bridging stops short of the end where a branch gives out: of the three forked rows in the second
// case two are bridged and the last stays open. Where a branch begins later, its first row is
// bridged too.
TEST(TextRunsTest, WhiteBetweenShortBranchesIsBridged) {
  expect_tracked("a hole", {{1, "ttttttttt", "ttttttttt"},  //
                            {3, "ttt...ttt", "tttaaattt"},
                            {1, "ttttttttt", "ttttttttt"}});
  expect_tracked("one branch ends first", {{1, "ttttttttt", "ttttttttt"},
                                           {2, "ttt...ttt", "tttaaattt"},
                                           {1, "ttt...ttt", "ttt...ttt"},
                                           {1, "ttt......", "ttt......"}});
  expect_tracked("one branch begins later",
                 {{1, "ttt......", "ttt......"}, {3, "ttt...ttt", "tttaaattt"}, {1, "ttttttttt", "ttttttttt"}});
  expect_tracked("a line stands in the white",
                 {{1, "ttttttttt", "ttttttttt"}, {3, "ttt.|.ttt", "ttt.|.ttt"}, {1, "ttttttttt", "ttttttttt"}});
}

// Twelve forked rows are too long to bridge. The row where both branches shrink from three cells
// to one is cleared instead, and the white stays white.
TEST(TextRunsTest, LongBranchesAreCutOffAtTheirNarrowestRow) {
  expect_tracked("they meet", {{10, "ttt...ttt", "ttt...ttt"},
                               {1, ".t.....t.", "........."},
                               {1, "ttt...ttt", "ttt...ttt"},
                               {1, "ttttttttt", "ttttttttt"}});
  expect_tracked("they part", {{1, "ttttttttt", "ttttttttt"},
                               {1, "ttt...ttt", "ttt...ttt"},
                               {1, ".t.....t.", "........."},
                               {10, "ttt...ttt", "ttt...ttt"},
                               {1, "ttt......", "ttt......"}});
}

// The map is that of "one branch ends first", where two rows are bridged; the column gap at 4.5,
// in the middle of the white, keeps them open.
TEST(TextRunsTest, AGapBetweenColumnsStaysOpen) {
  GapList gaps;
  CLUMP* gap = new CLUMP;
  gap->kind = ClumpKind::column;
  gap->end_a = {4.5, 0};
  gap->end_b = {4.5, 5};
  gaps.append_at_end(gap);
  expect_tracked("a gap", {{1, "ttttttttt", "ttttttttt"}, {3, "ttt...ttt", "ttt...ttt"}, {1, "ttt......", "ttt......"}},
                 gaps);
}

}  // namespace
}  // namespace tevk
