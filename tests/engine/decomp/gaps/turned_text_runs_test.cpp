#include "engine/decomp/gaps/turned_text_runs.h"

#include <gtest/gtest.h>

#include "engine/model/outlines/clump.h"
#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

/// The map of the same text once the page is turned to the right.
Picture turned_right(const Picture& upright) {
  Picture turned(upright[0].size(), std::string(upright.size(), '.'));
  for (std::size_t y = 0; y < upright.size(); ++y) {
    for (std::size_t x = 0; x < upright[y].size(); ++x) {
      turned[x][upright.size() - 1 - y] = upright[y][x] == 'Q' ? 'X' : upright[y][x];
    }
  }
  return turned;
}

Picture tracked(const Picture& cells, DLIST<CLUMP>& gaps) {
  PictureMap map(cells);
  track_all_text_runs(map.maps().classes, map.maps().scores, gaps, true);
  return map.picture();
}

TEST(TurnedTextRunsTest, VerticalTextIsFollowedAlongItsColumns) {
  const Picture fork = {
      "QQQQQQ",
      "Q....Q",
      "Q....Q",
      ".....Q",
  };
  const Picture bridged = {
      "QQQQQQ",
      "QaaaaQ",
      "Q....Q",
      ".....Q",
  };
  DLIST<CLUMP> gaps;
  EXPECT_EQ(tracked(fork, gaps), bridged);
  EXPECT_EQ(tracked(turned_right(fork), gaps), turned_right(bridged));

  // A gap between columns keeps the fork open, and so does one between the rows of the turned page.
  CLUMP gap;
  gap.kind = ClumpKind::column;
  gap.end_a = {3, 0};
  gap.end_b = {3, 4};
  gaps.append_at_end(&gap);
  EXPECT_EQ(tracked(fork, gaps), fork);
  gap.rotate_right({6, 4});
  const F4COORD end = gap.end_a;
  EXPECT_EQ(tracked(turned_right(fork), gaps), turned_right(fork));
  EXPECT_EQ(gap.end_a, end);
  gaps.remove(&gap);
}

}  // namespace
}  // namespace tevk
