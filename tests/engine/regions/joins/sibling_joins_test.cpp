/*
 * Checks two joins among neighbours: single lines that make up a row, and stacked texts in a small
 * box. Both are tested right at their limits.
 */
#include "engine/regions/joins/sibling_joins.h"

#include <gtest/gtest.h>

#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

using Counts = std::vector<int>;

TEST(SiblingJoinTest, TheOnlyPartsOfARowAreJoined) {
  const struct {
    const char* what;
    std::vector<int> lefts;  // of regions 100 wide
    std::size_t regions;
  } cases[] = {{"three more beside it", {100, 250, 400, 550}, 1},
               {"too many", {100, 250, 400, 550, 700}, 5},
               {"a gap of more than two line heights", {100, 250, 411}, 3}};
  for (const auto& [what, lefts, regions] : cases) {
    TextPage text;
    for (int left : lefts) text.add_text({{left, 100, left + 100, 130}});
    EXPECT_EQ(join_single_line_regions(text.page), static_cast<int>(lefts.size() - regions)) << what;
    EXPECT_EQ(text.page.text_regions.size(), regions) << what;
  }
}

TEST(SiblingJoinTest, StackedTextInASmallBoxIsJoined) {
  for (const auto& [gap, counts] : {std::pair{40, Counts{2}}, {41, Counts{1, 1}}}) {
    TextPage text;
    POLY_REGN& box = text.add_other(BOX_REGN, {0, 0, 500, 500});
    // Sets the x-height by hand, so the limit is 2 * 20 = 40.
    text.add_text({{100, 130 + gap, 300, 160 + gap}}, &box).x_height = 20;
    text.add_text({{100, 100, 300, 130}}, &box).x_height = 20;
    join_box_contents(text.page);
    EXPECT_EQ(text.line_counts(), counts) << gap;
  }
}

}  // namespace
}  // namespace tevk
