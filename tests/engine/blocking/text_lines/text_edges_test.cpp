/*
 * Checks how the edges of text columns are traced and which of them are kept. The first test goes
 * through the whole order: fill the finder, find the gaps in its cells, trace the edges, settle
 * them, and give the groups back with output. The second skips the tracing and hands ready edges
 * to settle_text_edges, so that only the surroundings of an edge decide what becomes of it.
 */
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
        // The first and last letter of a row keep to the leaning sides. The inner ones move by 0
        // to 4 columns from row to row (2, 4, 1 for rows 1 to 3), so that they line up to no
        // straight edge.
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
    // The right side of the first column is 200 + 570 + 20 = 790 at y = 0, and the second column
    // lies 700 further on.
    const int first = kind == SkewLineKind::left_edge ? 200 : 200 + 19 * 30 + 20;
    EXPECT_NEAR(lines[kind][0]->slope, kLean, 0.003);
    EXPECT_NEAR(lines[kind][0]->intercept, first, 3);
    EXPECT_NEAR(lines[kind][1]->intercept, first + 700, 3);
  }
  finder.output(region.groups);
  EXPECT_EQ(region.groups.size(), 1600u);
}

/// A straight edge through 40 rows of cells.
std::unique_ptr<SKEW_LINE> edge_at(int x, SkewLineKind kind) {
  auto edge = std::make_unique<SKEW_LINE>();
  edge->kind = kind;
  for (int row = 0; row < 40; ++row) skew_line_add_edge_point(*edge, {x, 100 + kFinderCell * row, row, 60});
  return edge;
}

TEST(TextEdgesTest, EdgesStayOnlyBesideWhite) {
  // A right edge is where ink ends, a left edge where it begins. A white gap of 40 keeps both
  // edges, one of 15 keeps neither. In the last case ink begins at 460 and ends at 462, so the two
  // edges enclose a thin stroke and both turn into vertical rules.
  const struct {
    const char* what;
    int right;          // where text ends
    int left;           // and where it begins again
    int letters;        // that stand between the columns
    std::size_t lefts;  // that stay
    std::size_t rights;
    std::size_t rules;
  } cases[] = {{"a gutter", 400, 440, 0, 1, 1, 0},
               {"a gutter with two marks in it", 400, 440, 2, 1, 1, 0},
               {"text", 400, 440, 12, 0, 0, 0},
               {"a gap as between words", 400, 415, 0, 0, 0, 0},
               {"the sides of a rule", 462, 460, 0, 0, 0, 2}};
  for (const auto& c : cases) {
    BlockRegion region;
    for (int i = 0; i < 20; ++i) {
      for (const int x : {100, 700}) region.add({x, 100 + 32 * i, x + 20, 130 + 32 * i});
      // These letters stand between the edges at 400 and 440. In 2 of the 20 rows they are
      // tolerated, in 12 both edges go.
      if (i < c.letters) region.add({410, 100 + 32 * i, 430, 130 + 32 * i});
    }
    LINE_FINDER finder(region.box, 300);
    finder.fill(region.groups);
    SKEW_LINE_SET lines;
    lines[SkewLineKind::left_edge].push_back(edge_at(c.left, SkewLineKind::left_edge));
    lines[SkewLineKind::right_edge].push_back(edge_at(c.right, SkewLineKind::right_edge));
    settle_text_edges(finder, 0, lines);
    EXPECT_EQ(lines[SkewLineKind::left_edge].size(), c.lefts) << c.what;
    EXPECT_EQ(lines[SkewLineKind::right_edge].size(), c.rights) << c.what;
    EXPECT_EQ(lines[SkewLineKind::vertical_rule].size(), c.rules) << c.what;
  }
}

}  // namespace
}  // namespace tevk
