/*
 * Builds marks from a list of row widths, gives them a full stop and a comma as candidates, and
 * checks how the rule reorders and rescores the two. All cases go through one helper, which
 * returns codes and scores in list order.
 */
#include "engine/fwx/dot_comma_rule.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tevk {
namespace {

/// What the rule makes of a mark with these rows for which full stop and comma have the scores.
std::string settled(const std::vector<int>& row_widths, int dot, int comma, int components = 1) {
  FWX_CELL cell;
  cell.component_count = components;
  const int height = static_cast<int>(row_widths.size());
  cell.ink = FwxInkRows(std::ranges::max(row_widths), height);
  // A width w becomes w set bits from the left column on, so 5 gives 0x1F; widths must stay below
  // 32.
  for (int y = 0; y < height; ++y) cell.ink.add(0, y, (1U << row_widths[y]) - 1);
  cell.candidates = {{.codes = ".", .score = dot}, {.codes = ",", .score = comma}};
  // The list has to start with the better candidate, as it would after classifying; on a tie the
  // full stop stays first.
  if (comma > dot) std::swap(cell.candidates[0], cell.candidates[1]);
  fwx_dot_comma_rule(cell);
  std::string text;
  for (const FWX_CANDIDATE& candidate : cell.candidates) text += candidate.codes + std::to_string(candidate.score);
  return text;
}

TEST(DotCommaRule, TellsThemApartByTheirHeight) {
  // Where the shape decides, the winner takes the higher score and the other gets four fifths of
  // it: 800 and 900 become 900 and 720.
  EXPECT_EQ(settled({2, 5, 5, 5, 5, 2}, 800, 900), ".900,720") << "a round mark";
  EXPECT_EQ(settled({2, 5, 5, 5, 5, 2}, 900, 900), ".900,720") << "a tie is no answer";
  EXPECT_EQ(settled({3, 5, 6, 6, 5, 4, 2, 2, 2, 3, 3, 1}, 900, 800), ",900.720") << "a long one";
  EXPECT_EQ(settled({5, 6, 6, 6, 6, 6, 6, 5, 4}, 800, 900), ",900.800") << "between them the scores decide";
  EXPECT_EQ(settled({4, 5, 5, 5, 5, 4, 4}, 800, 900), ".900,720") << "but not in small print";
  EXPECT_EQ(settled({2, 2, 2, 2}, 800, 900), ".900,720");
  EXPECT_EQ(settled({2, 5, 5, 5, 5, 2}, 800, 900, 2), ",900.800") << "several pieces";
}

}  // namespace
}  // namespace tevk
