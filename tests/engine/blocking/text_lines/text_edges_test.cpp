#include "engine/blocking/text_lines/text_edges.h"

#include <gtest/gtest.h>

#include "engine/blocking/text_lines/gutters.h"
#include "engine/blocking/text_lines/line_finder.h"
#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

TEST(TextEdgesTest, FollowTheSidesOfColumnsThatLean) {
  constexpr double kLean = -0.03;  // x for each y, as on a page that is turned to the right
  BlockRegion region;
  for (int row = 0; row < 40; ++row) {
    const int y = 100 + 50 * row, shift = static_cast<int>(kLean * y);
    for (const int left : {200, 900}) {
      for (int i = 0; i < 20; ++i) {
        const int x = left + shift + 30 * i + (i > 0 && i < 19 ? row * 7 % 5 : 0);
        region.add({x, y, x + 20, y + 30});
      }
    }
  }
  LINE_FINDER finder(region.box, 300);
  finder.fill(region.groups);
  find_cell_gaps(finder);
  SKEW_LINE_SET lines;
  const double slope = trace_text_edges(finder, lines);
  settle_text_edges(finder, slope, lines);
  for (const SkewLineKind kind : {SkewLineKind::left_edge, SkewLineKind::right_edge}) {
    ASSERT_EQ(lines[kind].size(), 2u);
    const int first = kind == SkewLineKind::left_edge ? 200 : 200 + 19 * 30 + 20;
    EXPECT_NEAR(lines[kind][0]->slope, kLean, 0.003);
    EXPECT_NEAR(lines[kind][0]->intercept, first, 3);
    EXPECT_NEAR(lines[kind][1]->intercept, first + 700, 3);
  }
  finder.output(region.groups);
  EXPECT_EQ(region.groups.size(), 1600u);
}

}  // namespace
}  // namespace tevk
